#pragma once

/// For templates: the windows of the tools.
void RegisterToolsUiComponents();
