#pragma once

#include "anatomy/AnatomyModule.h"
#include "anatomy_ui/CanvasUIReferencesHolder.h"
#include "engine/Component.h"
#include "engine/Template.h"
#include "interaction/ModelLock.h"
#include "ui/menu/FunctionMenu.h"
#include "ui/widgets/SlidingArrow.h"

#include <string>

class MainMenuPanel;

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

/// The interface of the anatomy module: its canvas, the managers of its windows, and what the functions of
/// its menu do.
class ModelUIManager : public Engine::Component, public Manager, public FunctionMenu {
public:
    RECORD(ModelUIManager, _vrCanvas, _pcCanvas, _MobileCanvas)

    static Engine::Handle<ModelUIManager> s_Instance();

    Engine::Handle<Engine::SceneObject> _Canvas;
    Engine::Handle<CanvasUIReferencesHolder> _CanvasUIReferencesHolder;
    float _CanvasWidth = 0; // what the windows leave of it

    void CreateCanvas();
    /// Slides the windows in.
    void TriggerPanelStatusToggle();
    /// Of what stands between the menu and the systems.
    void MakeRoomAtTheLeft(bool isNeeded);
    void SetLoadingScreenActive(bool status);
    /// For the windows of the tools, which stand where others do.
    void MakeRoomForTools(bool isNeeded);

protected:
    void OnCreated() override;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void CreateMenu();
    void AddFunctions();
    void ShowLogo();
    void ShowSelectionBox();
    void FollowModel();
    /// Its toggle and its window, and what can be used beside it.
    void ShowFunction(const std::string& function, bool status);
    void SetDiagramLocks(bool areLocked);
    void OpenTools(bool status);

    Engine::Template _vrCanvas, _pcCanvas, _MobileCanvas;
    Engine::Handle<MainMenuPanel> _menu;
    Engine::Handle<SlidingArrow> _menuArrow;
    ModelLock _diagramLock;
};

} // namespace Brantor::Anatomy
