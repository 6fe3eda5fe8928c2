#pragma once

#include "anatomy/AnatomyModule.h"
#include "engine/Component.h"
#include "engine/OrderedMap.h"
#include "engine/Template.h"
#include "engine/ui/Toggle.h"
#include "ui/windows/CanvasUIReferencesHolder.h"
#include "ui/windows/FunctionData.h"
#include "ui/windows/MenuButtonInfo.h"
#include "ui/windows/MenuToggleInfo.h"

#include <functional>
#include <map>
#include <string>
#include <vector>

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

/// The interface of the anatomy module: its canvas, the menu on the left, and all managers of windows, which
/// it starts and stops in order.
class ModelUIManager : public Engine::Component, public Manager {
public:
    RECORD(ModelUIManager, _vrCanvas, _pcCanvas, _MobileCanvas)

    static Engine::Handle<ModelUIManager> s_Instance();

    Engine::Handle<Engine::SceneObject> _Canvas;
    Engine::Handle<CanvasUIReferencesHolder> _CanvasUIReferencesHolder;
    float _CanvasWidth = 0; // what the windows leave of it

    // By the names of `FunctionsIds`.
    Engine::OrderedMap<std::string, Engine::Handle<Engine::Toggle>> _LeftPanelToggles;
    Engine::OrderedMap<std::string, Engine::Handle<Engine::Button>> _LeftPanelButtons;
    // By the ids of the menu's functions.
    Engine::OrderedMap<std::string, Engine::Handle<MenuToggleInfo>> _LeftMenuToggles;

    Engine::Event<> SetSearchOff;
    Engine::Event<bool> SetSearchInteractable;

    /// Switched off until everything stands.
    void CreateCanvas();
    /// The managers of windows that this build has, in the order in which they start.
    static std::vector<std::string> StartOrder();
    /// Slides the windows in.
    void TriggerPanelStatusToggle();
    void TriggerMenuToggleListener(const std::string& key, bool status);
    /// From the room: a mode of the model.
    void FunctionsListener(const std::string& Mode, bool status);
    void SetLoadingScreenActive(bool status);
    void PaintMenu();

protected:
    void OnCreated() override;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    struct Mode;
    static const Mode Modes[];
    struct Manager;
    static const Manager Managers[];

    static std::vector<const Manager*> ManagersOfBuild();
    static Engine::Routine StartSettings();

    void PopulateListeners();
    void ShowSelectionBox();
    void FollowRoom();
    void CreateLogo();
    void PaintLogo();
    void CreateFunctionsMenu();
    void CreateMinimizeToggle();
    void CreateDivider();
    bool CreateFunction(const FunctionData& function);
    static const Mode* FindMode(const std::string& id);
    void SwitchMode(const Mode& mode, bool status);
    void SetStatusForModelSpecificFunctions(bool status);
    void SetDiagramLocks(bool areLocked);
    void OpenSettings(bool status);
    void OpenTools(bool status);
    void ResetModel();
    void AskToLeave();
    void HandlePanelStatus(bool status);
    void FollowModelMode(ModelModes mode);

    Engine::Template _vrCanvas, _pcCanvas, _MobileCanvas;
    Engine::Handle<MainMenuPanel> _menu;
    Engine::Vector2 _menuPanelArrowInitialPosition{0};
    std::map<std::string, Engine::Action<bool>> _menuToggleListeners; // by function id
    std::map<std::string, Engine::Action<>> _menuButtonListeners;
    std::vector<Engine::Handle<UIInfoBase>> _ColoredElements;
    Engine::Handle<Engine::Toggle> _minimizeToggle;
    Engine::Running _panelCoroutine;
};

} // namespace Brantor::Anatomy
