/*
 * Registers the component classes of the tools' user interface with the engine in a single call.
 */
#include "tools_ui/Components.h"

#include "engine/Template.h"
#include "tools_ui/DissolveSettingsPanel.h"
#include "tools_ui/ExplodeToolPanel.h"
#include "tools_ui/GenericToolsSettings.h"
#include "tools_ui/HandToolsPanel.h"
#include "tools_ui/RecordingWindow.h"
#include "tools_ui/ShareToolPanel.h"
#include "tools_ui/ToolsPanel.h"
#include "tools_ui/VideoPlayerPanel.h"
#include "tools_ui/ViewportPanel.h"
#include "tools_ui/ViewportUIListeners.h"
#include "tools_ui/WebViewController.h"
#include "tools_ui/modes/PinLabel.h"
#include "tools_ui/modes/ToolsManagerTester.h"
#include "tools_ui/modes/ToolsUIListeners.h"
#include "tools_ui/modes/UIButtonVisualsManager.h"
#include "tools_ui/modes/UIWindowManager.h"

void RegisterToolsUiComponents() {
    // A new component class of this folder needs both its header above and its name here. The
    // abstract-looking base ToolWindow isn't in the list, while ToolsPanel is, although
    // HandToolsPanel derives from it.
    Engine::RegisterComponents<DissolveSettingsPanel, ExplodeToolPanel, GenericToolsSettings, HandToolsPanel,
                               PinLabel, RecordingWindow, ShareToolPanel, ToolsManagerTester, ToolsPanel,
                               ToolsUIListeners, UIButtonVisualsManager, UIWindowManager, VideoPlayerPanel,
                               ViewportPanel, ViewportUIListeners, WebViewController>();
}
