#pragma once

/// For templates: the windows of the quiz.
void RegisterQuizUiComponents();
