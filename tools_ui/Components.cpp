#include "tools_ui/Components.h"

#include "engine/Template.h"
#include "tools_ui/DissolveSettingsPanel.h"
#include "tools_ui/ExplodeToolPanel.h"
#include "tools_ui/GenericToolsSettings.h"
#include "tools_ui/RecordingWindow.h"
#include "tools_ui/ShareToolPanel.h"
#include "tools_ui/ToolsPanel.h"
#include "tools_ui/VideoPlayerPanel.h"
#include "tools_ui/ViewportPanel.h"
#include "tools_ui/ViewportUIListeners.h"

void RegisterToolsUiComponents() {
    Engine::RegisterComponents<DissolveSettingsPanel, ExplodeToolPanel, GenericToolsSettings, RecordingWindow,
                               ShareToolPanel, ToolsPanel, VideoPlayerPanel, ViewportPanel,
                               ViewportUIListeners>();
}
