#include "tools_ui/Components.h"

#include "engine/Template.h"
#include "tools_ui/ToolsPanel.h"

void RegisterToolsUiComponents() { Engine::RegisterComponents<ToolsPanel>(); }
