/*
 * Puts the windows of the anatomy module into the theme category "Anatomy" when the module begins
 * and empties that category when it ends. Other code reaches the windows through s_Instance.
 */
#include "anatomy_ui/shell/CanvasUIReferencesHolder.h"

#include "ui/themes/ThemeManager.h"

using namespace Engine;

Handle<CanvasUIReferencesHolder> CanvasUIReferencesHolder::s_Instance() {
    // The cast isn't checked at run time: the present ToolWindows must be of this class, so call
    // it only while the anatomy module's windows are in use.
    return static_cast<CanvasUIReferencesHolder*>(ToolWindows::Instance().Get());
}

Routine CanvasUIReferencesHolder::Begin() {
    for (const Panel& panel : {_SystemsPanel,
                               _RegionalPanel,
                               _ActionsPanel,
                               _MicroPanel,
                               _ToolsPanel,
                               _VideoPlayerPanel,
                               _ShareToolPanel,
                               _SearchPanel,
                               _PartToolsPanel,
                               _TopographicPanel,
                               _ExplodeToolPanel,
                               _ActionControlsPanel,
                               _GenericToolsPanel,
                               _DissolveSettingsPanel,
                               _ScenesPanel,
                               _MainMenuPanel,
                               _ViewportPanel,
                               _NetworkPanel,
                               _DiagramPanel,
                               _CadaverFullScreenPanel,
                               _LeftHandPanel,
                               _RightHandPanel,
                               _ImageToolFullScreenPanel,
                               _AnatomyQuestionPanel}) {
        // A layout may lack some of these windows; their empty handles are passed over.
        if (panel)
            ThemeManager::Instance()->AddPanelToThemeCategory("Anatomy", panel);
    }
    co_await NextFrame();
}

Routine CanvasUIReferencesHolder::End() {
    // Clears the whole category, so windows that others have added under this name leave it too.
    ThemeManager::Instance()->ClearThemeCategory("Anatomy");
    co_return;
}
