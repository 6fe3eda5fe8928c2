#pragma once

#include "anatomy_ui/shell/CanvasUIReferencesHolder.h"
#include "core/scheduling/Manager.h"
#include "engine/Template.h"
#include "ui/menu/FunctionMenu.h"

#include <map>
#include <string>

namespace Brantor::Anatomy {

/// The names of the menu's functions, by which rooms lock them.
enum class FunctionsIds {
    Menu,
    Network,
    Diagram,
    Systems,
    Topographic,
    Regional,
    Actions,
    Quiz,
    Microscopic,
    Search,
    Multiselect,
    Tools,
    Reset,
    Scenes,
    AR,
    Views,
    Exit
};
ENUMERATION(FunctionsIds, Menu, Network, Diagram, Systems, Topographic, Regional, Actions, Quiz, Microscopic,
            Search, Multiselect, Tools, Reset, Scenes, AR, Views, Exit)

/// What the windows of the anatomy module share: their canvas, the functions of the menu that open them, and
/// the places where they stand. They ask this, and never one another.
class ModelUIManager : public Engine::Component, public Manager, public FunctionMenu {
public:
    RECORD(ModelUIManager, _vrCanvas, _pcCanvas, _MobileCanvas)
    /// Where windows slide in.
    enum Side : unsigned { Left = 1, Right = 2, BesideRight = 4 };

    static Engine::Handle<ModelUIManager> s_Instance();

    Engine::Handle<Engine::SceneObject> _Canvas;
    Engine::Handle<CanvasUIReferencesHolder> _CanvasUIReferencesHolder;
    Engine::Handle<PanelBase> _CurrentActivePanelVR; // the menu, or what stands in its place
    float _CanvasWidth = 0;                          // what the windows leave of it

    void CreateCanvas();
    /// Slides the windows in, once the module has started.
    void TriggerPanelStatusToggle() { OnWindowsSlideIn(); }
    /// Windows at these sides go out of sight for another one, and back to where they were when none needs
    /// them any more.
    void MakeRoom(const std::string& forWindow, unsigned sides, bool isNeeded);

    Engine::Event<> OnWindowsSlideIn;
    Engine::Event<unsigned, bool> OnRoomNeeded;
    Engine::Event<> OnListBroughtBack; // by the user, one that slides in beside the menu

protected:
    void OnCreated() override;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    Engine::Template _vrCanvas, _pcCanvas, _MobileCanvas;
    std::map<std::string, unsigned> _roomNeeded; // the sides, by the window
};

} // namespace Brantor::Anatomy
