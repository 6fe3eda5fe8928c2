#pragma once

/// For templates: what turns, moves and looks at models, and what names them.
void RegisterInteractionComponents();
