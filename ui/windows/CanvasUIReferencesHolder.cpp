/*
 * Keeps the one instance through which the anatomy canvas's windows are reached, and registers
 * those windows between Begin and End. Begin filters out the panels that this canvas lacks, adds
 * the rest to a theme category and lists them in UIPanels. End empties both again but leaves the
 * handles themselves set, so that Begin can run once more.
 */
#include "ui/windows/CanvasUIReferencesHolder.h"

#include "ui/themes/ThemeManager.h"

using namespace Engine;

namespace {

// Null until a first instance has been created.
Handle<CanvasUIReferencesHolder> s_instance;

// Works on its own copy, so the caller's handles stay as they are; the order is kept.
std::vector<Handle<PanelBase>> Existing(std::vector<Handle<PanelBase>> panels) {
    std::erase(panels, nullptr);
    return panels;
}

} // namespace

Handle<CanvasUIReferencesHolder> CanvasUIReferencesHolder::s_Instance() { return s_instance; }

void CanvasUIReferencesHolder::OnCreated() {
    // The first instance stays. A later one destroys itself and leaves s_instance pointing to the
    // first.
    if (s_instance)
        Destroy();
    else
        s_instance = this;
}

Routine CanvasUIReferencesHolder::Begin() {
    // This list and the one for UIPanels are not the same: _RightHandPanel is only themed, and
    // _MenuUiController is only in UIPanels. A new panel has to be entered in each list it should
    // belong to.
    const auto themed = Existing({_SystemsPanel,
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
                                  _AnatomyQuestionPanel});
    // Null handles are already gone here, so each one passed on is a panel that exists.
    for (const Panel& panel : themed)
        ThemeManager::Instance()->AddPanelToThemeCategory("Anatomy", panel);
    UIPanels = Existing({_SystemsPanel,
                         _RegionalPanel,
                         _ActionsPanel,
                         _MicroPanel,
                         _GenericToolsPanel,
                         _DissolveSettingsPanel,
                         _ToolsPanel,
                         _VideoPlayerPanel,
                         _ShareToolPanel,
                         _SearchPanel,
                         _PartToolsPanel,
                         _TopographicPanel,
                         _ExplodeToolPanel,
                         _ActionControlsPanel,
                         _ScenesPanel,
                         _MainMenuPanel,
                         _ViewportPanel,
                         _CadaverFullScreenPanel,
                         _DiagramPanel,
                         _NetworkPanel,
                         _MenuUiController,
                         _LeftHandPanel,
                         _ImageToolFullScreenPanel,
                         _AnatomyQuestionPanel});
    // Begin is finished a frame after the panels were registered, not at once.
    co_await NextFrame();
}

Routine CanvasUIReferencesHolder::End() {
    ThemeManager::Instance()->ClearThemeCategory("Anatomy");
    UIPanels.clear();
    co_return;
}
