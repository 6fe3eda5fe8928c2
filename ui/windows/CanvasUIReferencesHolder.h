/*
 * Gathers the handles to the windows of one canvas, so that other code can reach them through
 * s_Instance. OnCreated sets that instance, and Begin and End register and release the panels as a
 * Manager. The handles are of the base type; PanelOf gives a window as its own type.
 */
#pragma once

#include "core/scheduling/Manager.h"
#include "ui/windows/PanelBase.h"

/// All windows of the anatomy module's canvas. Those that a canvas doesn't have are null.
class CanvasUIReferencesHolder : public Engine::Component, public Brantor::Manager {
public:
    using Panel = Engine::Handle<PanelBase>;
    // The handles declared below are all listed here by name, so adding or renaming one concerns
    // both places.
    RECORD(CanvasUIReferencesHolder, _Referencies, ScreenShotFlashPanel, _DesktopToolsPanelHolder,
           _SystemsPanel, _RegionalPanel, _ActionsPanel, _MicroPanel, _GenericToolsPanel,
           _DissolveSettingsPanel, _ToolsPanel, _VideoPlayerPanel, _SearchPanel, _PartToolsPanel,
           _TopographicPanel, _ExplodeToolPanel, _ShareToolPanel, _ActionControlsPanel, _ScenesPanel,
           _MainMenuPanel, _ViewportPanel, _CadaverFullScreenPanel, _DiagramPanel, _ImageToolFullScreenPanel,
           _AnatomyQuestionPanel, _NetworkPanel, _NetworkInfoPanel, _MenuUiController, _NetworkChatPanel,
           _LeftHandPanel, _RightHandPanel, _ScreenNotesHolder, _FileBrowser)

    static Engine::Handle<CanvasUIReferencesHolder> s_Instance();

    Engine::Handle<Engine::Component> _Referencies; // the module's other references
    Engine::Handle<Engine::SceneObject> ScreenShotFlashPanel;
    Engine::Handle<Engine::Transform> _DesktopToolsPanelHolder;
    // Test one for null before use. _NetworkInfoPanel and _NetworkChatPanel are in neither of the
    // lists that Begin makes.
    Panel _SystemsPanel, _RegionalPanel, _ActionsPanel, _MicroPanel, _GenericToolsPanel,
        _DissolveSettingsPanel, _ToolsPanel, _VideoPlayerPanel, _SearchPanel, _PartToolsPanel,
        _TopographicPanel, _ExplodeToolPanel, _ShareToolPanel, _ActionControlsPanel, _ScenesPanel,
        _MainMenuPanel, _ViewportPanel, _CadaverFullScreenPanel, _DiagramPanel, _ImageToolFullScreenPanel,
        _AnatomyQuestionPanel, _NetworkPanel, _NetworkInfoPanel, _MenuUiController, _NetworkChatPanel,
        _LeftHandPanel, _RightHandPanel;
    Engine::Handle<Engine::Transform> _ScreenNotesHolder; // notes lie there, around its origin
    // Begin neither themes this one nor adds it to UIPanels.
    Panel _FileBrowser;

protected:
    void OnCreated() override;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;
};

/// A window as what it is; null for one that the canvas doesn't have.
template <class T> Engine::Handle<T> PanelOf(const Engine::Handle<PanelBase>& panel) {
    // The search is on the panel's scene object, so T may also be another component that sits
    // beside the panel. The handle is tested first, because the object is reached through it.
    return panel ? panel->Object().Get<T>() : nullptr;
}
