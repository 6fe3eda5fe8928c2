#include "anatomy_ui/ModelUIManager.h"

#include "anatomy_ui/AnatomyDataUIManager.h"
#include "anatomy_ui/MainMenuPanel.h"
#include "anatomy_ui/PartToolsUIManager.h"
#include "anatomy_ui/Referencies.h"
#include "anatomy_ui/SlidingArrow.h"
#include "anatomy_ui/SystemsUIManager.h"
#include "core/ModuleSwitch.h"
#include "core/Platform.h"
#include "core/Session.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "core/util/AnalyticsManager.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/ToggleGroup.h"
#include "interaction/BoxSelectionController.h"
#include "interaction/ModelTransformInteractionControllerNonVrBase.h"
#include "interaction/Vit_InteractorController.h"
#include "interaction/ZoomController.h"
#include "multiuser/bus/AllStateactions.h"
#include "multiuser/bus/NetworkManager.h"
#include "tools_ui/ToolsUIManager.h"
#include "ui/factory/AppUIManager.h"
#include "ui/menu/MenuUIController.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/LoadingUIManager.h"
#include "ui/services/ProductPages.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

#include <algorithm>
#include <optional>
#include <utility>

using namespace Engine;
using Brantor::Scheduling::Coroutines::CoroutineInvoker;

namespace Brantor::Anatomy {

/// A toggle of the menu that decides what the model shows. One at a time is on.
struct ModelUIManager::Mode {
    const char* id;
    CanvasUIReferencesHolder::Panel CanvasUIReferencesHolder::* window;
    ModelModes model;
    std::optional<CheckModes> check;
    int action; // in rooms, while it is switched off; the next one is for on
};

const ModelUIManager::Mode ModelUIManager::Modes[] = {
    {"Systems", &CanvasUIReferencesHolder::_SystemsPanel, ModelModes::Model, CheckModes::System, 10},
    {"Regional", &CanvasUIReferencesHolder::_RegionalPanel, ModelModes::Model, CheckModes::Regional, 30},
    {"Topographic", &CanvasUIReferencesHolder::_TopographicPanel, ModelModes::Model, CheckModes::Topographic,
     20},
    {"Microscopic", &CanvasUIReferencesHolder::_MicroPanel, ModelModes::Micro, CheckModes::Microscopic, 40},
    {"Actions", &CanvasUIReferencesHolder::_ActionsPanel, ModelModes::Action, {}, 50},
    {"Diagram", &CanvasUIReferencesHolder::_DiagramPanel, ModelModes::Diagram, {}, 10},
};

/// A manager of windows. One without routines keeps the place of windows that don't exist yet.
struct ModelUIManager::Manager {
    using Step = Routine (*)();

    const char* name;
    unsigned builds; // that have it
    int stop;        // its place among the stops
    Step start = nullptr, end = nullptr;
};

namespace {

/// The kinds of build that differ in their windows.
enum Build : unsigned { Desktop = 1, Phone = 2, Tablet = 4, Web = 8, Vr = 16, VrWeb = 32 };
constexpr unsigned AllFlat = Desktop | Phone | Tablet | Web, NotWeb = Desktop | Phone | Tablet | Vr,
                   All = AllFlat | Vr | VrWeb;

Build BuildOf(const Platform& platform) {
    if (platform._IsVR())
        return platform._IsWeb() ? VrWeb : Vr;
    return platform._IsWeb() ? Web : platform._IsPhone() ? Phone : platform._IsTablet() ? Tablet : Desktop;
}

/// Each opening of the module has managers of its own.
template <class T> Routine StartNew() {
    Runtime::Current().Drop<T>();
    return Runtime::Current().Single<T>()->InitializeFeature();
}

template <class T> Routine Stop() { return Runtime::Current().Single<T>()->DestroyFeature(); }

Handle<ModelUIManager> s_instance;

/// None on phones and in VR.
Handle<Image> Logo() {
    const Handle<Component> others = CanvasUIReferencesHolder::s_Instance()->_Referencies;
    return others ? others->Object().Get<Referencies>()->_Logo : nullptr;
}

Handle<Tools::ToolsUIManager> Tools() { return Runtime::Current().Single<Tools::ToolsUIManager>(); }

void CountUse(const std::string& function) { AnalyticsManager::RegisterEntry("Anatomy/" + function); }

/// The key under which rooms know a function.
std::string KeyOf(const std::string& function) { return function == "Settings" ? "Menu" : function; }

} // namespace

const ModelUIManager::Manager ModelUIManager::Managers[] = {
    {"ViewportUIListeners", AllFlat, 18},
    {"AnatomyDataUIManager", All, 16, StartNew<AnatomyDataUIManager>, Stop<AnatomyDataUIManager>},
    {"SystemsUIManager", All, 15, StartNew<SystemsUIManager>, Stop<SystemsUIManager>},
    {"RegionalUIManager", All, 14},
    {"ActionsUIManager", All, 13},
    {"SearchUIManager", All & ~Phone, 12},
    {"MicroscopicUIManager", All, 11},
    {"ToolsUIManager", All, 8, StartNew<Tools::ToolsUIManager>, Stop<Tools::ToolsUIManager>},
    {"PartToolsUIManager", All, 9, StartNew<PartToolsUIManager>, Stop<PartToolsUIManager>},
    {"FeatureMappingUIManager", All, 10},
    {"WorkSpaceSceneUIManager", NotWeb, 6},
    {"AnatomyQuestionUIManager", 0, 7}, // nobody may write questions yet
    {"WorkSpaceSceneSequenceUIManager", NotWeb, 5},
    {"Topographic", All, 4},
    {"TreeDiagramUIManager", All, 17},
    {"LeftPanelVRUIManager", Vr | VrWeb, 3},
    {"NetworkUIManager", NotWeb, 2},
    {"MenuUIController", All, 1, &ModelUIManager::StartSettings,
     [] { return MenuUIController::Instance()->DestroyFeature(); }},
};

Handle<ModelUIManager> ModelUIManager::s_Instance() { return s_instance; }

void ModelUIManager::OnCreated() {
    if (s_instance)
        return Destroy();
    s_instance = this;
}

void ModelUIManager::CreateCanvas() {
    constexpr float ShareForWindows = 0.75f;
    const Platform& platform = Platform::Current();
    const Template& canvas = platform._IsVR() ? _vrCanvas : platform._IsPhone() ? _MobileCanvas : _pcCanvas;
    _Canvas = canvas.Instantiate(Scene());
    _CanvasUIReferencesHolder = _Canvas->Get<CanvasUIReferencesHolder>();
    _CanvasWidth = AsRect(&_Canvas->Transform())->Width() * ShareForWindows;
}

Routine ModelUIManager::Begin() {
    co_await _CanvasUIReferencesHolder->InitializeFeature();
    if (const Handle<PanelBase> menu = _CanvasUIReferencesHolder->_MainMenuPanel)
        _menu = menu->Object().Get<MainMenuPanel>();
    if (_menu && _menu->_MenuPanelArrowRoot)
        _menuPanelArrowInitialPosition = _menu->_MenuPanelArrowRoot->AnchoredPosition();
    ThemeManager::Instance()->InitializeTheme();
    PopulateListeners();
    CreateLogo();
    CreateFunctionsMenu();
    FollowRoom();
    AnatomyModule::Instance()->_ResetToolsUI.Add(*_CanvasUIReferencesHolder, [this] {
        if (const auto* tools = _LeftPanelToggles.Find("Tools"))
            (*tools)->SetIsOn(false);
    });
    ShowSelectionBox();
    co_await NextFrame();
    for (const Manager* manager : ManagersOfBuild()) {
        if (manager->start)
            co_await manager->start().Named(manager->name);
    }
    AnatomyModule::Instance()->SetModelModeAndNotifyUI = [this](ModelModes mode) { FollowModelMode(mode); };
}

Routine ModelUIManager::End() {
    _panelCoroutine.Stop();
    _Canvas->SetActive(false);
    AnatomyModule::Instance()->SetModelModeAndNotifyUI = nullptr;
    std::vector<const Manager*> managers = ManagersOfBuild();
    std::ranges::sort(managers, {}, &Manager::stop);
    for (const Manager* manager : managers) {
        if (manager->end)
            co_await manager->end().Named(manager->name);
    }
    co_await _CanvasUIReferencesHolder->DestroyFeature();
    _LeftPanelToggles.Clear();
    _LeftPanelButtons.Clear();
    _LeftMenuToggles.Clear();
    _Canvas->Destroy();
    co_await NextFrame();
}

std::vector<const ModelUIManager::Manager*> ModelUIManager::ManagersOfBuild() {
    const Build build = BuildOf(Platform::Current());
    std::vector<const Manager*> managers;
    for (const Manager& manager : Managers) {
        if (manager.builds & build)
            managers.push_back(&manager);
    }
    return managers;
}

std::vector<std::string> ModelUIManager::StartOrder() {
    std::vector<std::string> names;
    for (const Manager* manager : ManagersOfBuild())
        names.push_back(manager->name);
    return names;
}

Routine ModelUIManager::StartSettings() {
    const Handle<MenuUIController> settings = MenuUIController::Instance();
    settings->BelongTo("Anatomy", *s_instance->_Canvas->Get<AnchoredRect>());
    co_await settings->InitializeFeature();
    settings->OnCloseButtonClicked = [] {
        if (const auto* toggle = s_instance ? s_instance->_LeftPanelToggles.Find("Menu") : nullptr)
            (*toggle)->SetIsOn(false);
    };
}

void ModelUIManager::ShowSelectionBox() {
    const Handle<Component> others = _CanvasUIReferencesHolder->_Referencies;
    const Handle<Image> picture =
        others ? others->Object().Get<Referencies>()->_BoxSelectionGraphic : nullptr;
    const Handle<SceneObject> player = Session::Current()._PlayerController;
    const auto selection = player ? player->Get<BoxSelectionController>() : nullptr;
    if (!selection || !picture)
        return;
    selection->OnBox.Add(*picture, [canvas = _Canvas->Get<Canvas>(), picture](const Rect& box) {
        const Vector2 middle = box.Center() - Runtime::Current().Screen().Size() / 2.0f;
        picture->Area().SetSizeDelta(box.Size() / canvas->Scale());
        picture->Area().SetAnchoredPosition(middle / canvas->Scale());
    });
}

void ModelUIManager::PopulateListeners() {
    for (const Mode& mode : Modes)
        _menuToggleListeners[mode.id] = [this, &mode](bool status) { SwitchMode(mode, status); };
    _menuToggleListeners["Tools"] = [this](bool status) { OpenTools(status); };
    _menuToggleListeners["Settings"] = [this](bool status) { OpenSettings(status); };
    _menuButtonListeners["Reset"] = [this] { ResetModel(); };
    _menuButtonListeners["Exit"] = [this] { AskToLeave(); };
}

void ModelUIManager::CreateFunctionsMenu() {
    if (!_menu)
        return;
    _menu->SetPanelActive(true, false);
    CreateMinimizeToggle();
    const UIInitializationSettings& data = UIData();
    if (!Platform::Current()._IsPhone())
        _menu->_MainFunctionButtonRect->SetHeight(data._VerticalItemSize);
    bool hasItems = false; // since the last divider
    for (const FunctionData& function : data._ButtonFunctions()) {
        hasItems |= CreateFunction(function);
        const bool endsGroup = function._FunctionID == "Diagram" || function._FunctionID == "Regional";
        if (endsGroup && std::exchange(hasItems, false))
            CreateDivider();
    }
}

void ModelUIManager::CreateDivider() {
    constexpr float Thickness = 17; // with the room around its line
    AnchoredRect& divider =
        *AsRect(&AppUIManager::Instance()
                     ->CreateMenuDivider(_menu->_MainFunctionButtonsHolder->Transform(), 0)
                     .Transform());
    if (Platform::Current()._IsPhone())
        divider.SetWidth(Thickness);
    else
        divider.SetHeight(Thickness);
}

bool ModelUIManager::CreateFunction(const FunctionData& function) {
    const std::string& id = function._FunctionID;
    const bool isToggle = function._ItemType == ItemType::Toggle;
    if (function._FunctionStatus == ItemStatus::Missing ||
        !(isToggle ? _menuToggleListeners.contains(id) : _menuButtonListeners.contains(id)))
        return false;
    const UIInitializationSettings& data = UIData();
    Engine::Transform& parent = _menu->_MainFunctionButtonsHolder->Transform();
    if (!isToggle) {
        const RoomState& room = NetworkManager::State();
        const bool leavesRoom = id == "Exit" && (room.JoinRoomFromLobby || room.CreateRoomFromLobby);
        AppUIManager::Instance()->CreateMenuButton(
            data._MenuButtonTemplate, parent, leavesRoom ? function._SecondaryIconID : function._IconID,
            leavesRoom ? "QX0097" : function._Label, ItemStatus::Active, _menuButtonListeners[id],
            _menu->_MainFunctionButtonRect, [&](MenuButtonInfo& button) {
                _LeftPanelButtons[KeyOf(id)] = button._Button;
                _ColoredElements.push_back(button);
            });
        return true;
    }
    AppUIManager::Instance()->CreateMenuToggle(
        data._MenuToggleTemplate, parent, function._IconID, function._Label, ItemStatus::Active,
        _menuToggleListeners[id], _menu->_MainFunctionButtonRect, [&](MenuToggleInfo& toggle) {
            _LeftPanelToggles[KeyOf(id)] = toggle._Toggle;
            _LeftMenuToggles[id] = toggle;
            _ColoredElements.push_back(toggle);
            if (FindMode(id))
                toggle._Toggle->SetGroup(_menu->_MainFunctionButtonsHolder->Get<ToggleGroup>());
            if (id == "Systems")
                toggle._Toggle->SetIsOn(true);
        });
    return true;
}

void ModelUIManager::CreateMinimizeToggle() {
    const MainMenuPanel::Rect place = _menu->_MenuPanelArrowPosition;
    if (!place)
        return;
    MenuToggleInfo& arrow = CreateSlidingArrow(
        *place, [this](bool status) { HandlePanelStatus(status); },
        [](Engine::Transform& pointer, bool on) {
            if (Platform::Current()._IsPhone())
                pointer.SetLocalEuler({0, 0, on ? -90.0f : 90.0f});
            else
                pointer.SetLocalScale({on ? -1 : 1, 1, 1});
        });
    _minimizeToggle = arrow._Toggle;
    _ColoredElements.push_back(arrow);
}

const ModelUIManager::Mode* ModelUIManager::FindMode(const std::string& id) {
    const Mode* mode = std::ranges::find(Modes, id, &Mode::id);
    return mode == std::end(Modes) ? nullptr : mode;
}

void ModelUIManager::SwitchMode(const Mode& mode, bool status) {
    const Handle<AnatomyModule> module = AnatomyModule::Instance();
    const Handle<PanelBase> window = (*_CanvasUIReferencesHolder).*mode.window;
    const bool isDiagram = mode.model == ModelModes::Diagram;
    if (status && module->_InitializationFinished) // the first one is no user's choice
        CountUse(mode.id);
    if (isDiagram && window && window->IsPanelActive() == status)
        return;
    if (window)
        window->SetPanelActive(status, false);
    if (status && module->_InitializationFinished) {
        if (mode.check)
            module->SetCheckMode(*mode.check);
        SetLoadingScreenActive(true);
        module->ChangeModelMode(mode.model, [self = Handle(this)] {
            if (self)
                self->SetLoadingScreenActive(false);
        });
        if (!isDiagram)
            SetStatusForModelSpecificFunctions(mode.model == ModelModes::Model);
    }
    if (mode.check == CheckModes::Topographic)
        Tools()->SetUsable("Multiselect", !status);
    if (isDiagram)
        SetDiagramLocks(status);
    ShareAction(mode.action + int(status), {{"Mode", mode.id}, {"Value", status}});
}

void ModelUIManager::SetStatusForModelSpecificFunctions(bool status) {
    if (!status)
        SetSearchOff();
    SetSearchInteractable(status);
    Tools()->SetUsable("Multiselect", status);
}

void ModelUIManager::SetDiagramLocks(bool areLocked) {
    if (!areLocked && !NetworkManager::Instance()->IsEntitled())
        return; // the host decides about those who may only watch
    for (const char* function : {"Tools", "Views", "Network"}) {
        const auto* toggle = _LeftPanelToggles.Find(function);
        if (!toggle)
            continue;
        if (areLocked)
            (*toggle)->SetIsOn(false);
        (*toggle)->SetInteractable(!areLocked);
    }
    if (const auto* reset = _LeftPanelButtons.Find("Reset"))
        (*reset)->SetInteractable(!areLocked);
    if (const auto model = ModelTransformInteractionControllerNonVrBase::Current())
        model->_CanMove = !areLocked;
    ZoomController::_CanZoom() = !areLocked;
    Vit_InteractorController::_CanInteract() = !areLocked;
}

void ModelUIManager::FunctionsListener(const std::string& Mode, bool status) {
    const auto* mode = FindMode(Mode);
    if (!mode)
        return;
    const auto* toggle = _LeftPanelToggles.Find(Mode);
    if (toggle && *toggle)
        (*toggle)->SetIsOn(status);
    else if ((*_CanvasUIReferencesHolder).*mode->window) // without one, there would be no way back
        SwitchMode(*mode, status);
}

void ModelUIManager::FollowRoom() {
    using Actions = AllStateactions;
    const CanvasUIReferencesHolder& windows = *_CanvasUIReferencesHolder; // they go before the model does
    Actions::Bind(windows, Actions::SetMode, {"Mode", "Value"},
                  [this](const std::string& mode, bool status) { FunctionsListener(mode, status); });
    Actions::Bind(windows, Actions::SetReset, {}, [] {
        AnatomyModule::Instance()->ResetAnatomy(); // layers and views too, so that all have the same again
        PartToolsUIManager::s_Instance()->ResetAllTools();
    });
}

void ModelUIManager::TriggerMenuToggleListener(const std::string& key, bool status) {
    if (const auto listener = _menuToggleListeners.find(key); listener != _menuToggleListeners.end())
        listener->second(status);
}

void ModelUIManager::FollowModelMode(ModelModes mode) {
    const char* function = mode == ModelModes::Model    ? "Systems"
                           : mode == ModelModes::Action ? "Actions"
                           : mode == ModelModes::Micro  ? "Microscopic"
                                                        : "";
    if (const auto* toggle = _LeftPanelToggles.Find(function))
        (*toggle)->SetIsOn(true);
}

void ModelUIManager::OpenSettings(bool status) {
    MenuUIController::Instance()->SetPanelActive(status, true);
    if (!Platform::Current()._IsPhone()) // where they cover everything
        SystemsUIManager::Instance()->MakeRoom(status);
}

void ModelUIManager::OpenTools(bool status) {
    const Handle<PanelBase> tools = _CanvasUIReferencesHolder->_ToolsPanel;
    if (!tools)
        return;
    if (status)
        CountUse("Tools");
    tools->SetPanelActive(status, false);
    const Vector2 size = AsRect(&tools->Transform())->Size();
    const bool isPhone = Platform::Current()._IsPhone();
    const Vector2 room = !status ? Vector2(0) : isPhone ? Vector2(0, size.y) : Vector2(size.x, 0);
    _menu->_MenuPanelArrowRoot->SetAnchoredPosition(_menuPanelArrowInitialPosition + room);
    _menu->MoveSelectedObjectDataHolderPanel(room.x + room.y);
}

void ModelUIManager::ResetModel() {
    CountUse("Reset");
    if (!ShareAction(1100, {{"Reset", true}}))
        return;
    AnatomyModule::Instance()->ResetAnatomy();
    PartToolsUIManager::s_Instance()->ResetAllTools();
}

void ModelUIManager::AskToLeave() {
    DialogueUIManager::Instance()->OpenYesNoDialogue("Exit to Lobby?", [] {
        if (NetworkManager::Instance()->CheckIfRoom())
            NetworkManager::Instance()->LeaveRoom();
        ModuleSwitch::Current().Close(AppModule::Anatomy);
    });
}

void ModelUIManager::SetLoadingScreenActive(bool status) {
    LoadingUIManager::Instance()->EnableLoadingScreen(status);
}

void ModelUIManager::CreateLogo() {
    const Handle<Image> logo = Logo();
    if (!logo)
        return;
    PaintLogo();
    logo->Object().Get<Button>()->OnClicked.Add(*logo, [] { OpenProductPage(UIData().SITE_URL); });
}

void ModelUIManager::PaintLogo() {
    if (const Handle<Image> logo = Logo())
        logo->SetSprite(ThemeManager::Instance()->_CurrentTheme._LogoSprite);
}

void ModelUIManager::PaintMenu() {
    PaintLogo();
    Repaint(_ColoredElements);
}

void ModelUIManager::TriggerPanelStatusToggle() {
    if (_minimizeToggle)
        _minimizeToggle->SetIsOn(true);
    if (!NetworkManager::State().JoinRoomFromLobby) // the host decides about the systems
        SystemsUIManager::Instance()->TriggerPanelStatusToggle();
}

void ModelUIManager::HandlePanelStatus(bool status) {
    constexpr float Duration = 0.5f;
    _panelCoroutine.Stop();
    const MainMenuPanel::Rect menu = _menu->_MenuPanelBackground;
    const int axis = Platform::Current()._IsPhone() ? 1 : 0; // down, or to the left
    _panelCoroutine = CoroutineInvoker::Instance()->Start(SlideWithHandle(
        menu, axis, status ? 0 : -menu->Size()[axis], Duration, _menu->_MenuPanelArrowPosition));
}

} // namespace Brantor::Anatomy
