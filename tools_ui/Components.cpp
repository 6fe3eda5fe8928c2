#include "tools_ui/Components.h"

#include "engine/Template.h"
#include "tools_ui/DissolveSettingsPanel.h"
#include "tools_ui/ExplodeToolPanel.h"
#include "tools_ui/GenericToolsSettings.h"
#include "tools_ui/ShareToolPanel.h"
#include "tools_ui/ToolsPanel.h"
#include "tools_ui/ViewportPanel.h"
#include "tools_ui/ViewportUIListeners.h"

void RegisterToolsUiComponents() {
    Engine::RegisterComponents<DissolveSettingsPanel, ExplodeToolPanel, GenericToolsSettings, ShareToolPanel,
                               ToolsPanel, ViewportPanel, ViewportUIListeners>();
}
