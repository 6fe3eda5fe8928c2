#pragma once

/// For templates: the windows of the anatomy module.
void RegisterAnatomyUiComponents();
