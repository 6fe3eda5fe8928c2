#include "anatomy_ui/ModelUIManager.h"

#include "anatomy/SystemsManager.h"
#include "anatomy_ui/MainMenuPanel.h"
#include "anatomy_ui/PartToolsUIManager.h"
#include "anatomy_ui/Referencies.h"
#include "anatomy_ui/SearchUIManager.h"
#include "anatomy_ui/SidePanel.h"
#include "anatomy_ui/SystemsUIManager.h"
#include "anatomy_ui/Topographic.h"
#include "anatomy_ui/WindowManagers.h"
#include "anatomy_ui/WorkSpaceSceneUIManager.h"
#include "core/Platform.h"
#include "core/Session.h"
#include "core/util/AnalyticsManager.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/ToggleGroup.h"
#include "interaction/BoxSelectionController.h"
#include "multiuser/bus/NetworkManager.h"
#include "multiuser/bus/RoomActions.h"
#include "tools_ui/ToolsUIManager.h"
#include "ui/services/LoadingUIManager.h"
#include "ui/services/ProductPages.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

#include <algorithm>
#include <optional>

using namespace Engine;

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

namespace {

Handle<ModelUIManager> s_instance;

/// None on phones and in VR.
Handle<Referencies> Others() {
    const Handle<Component> others = CanvasUIReferencesHolder::s_Instance()->_Referencies;
    return others ? others->Object().Get<Referencies>() : nullptr;
}

Handle<Tools::ToolsUIManager> Tools() { return Runtime::Current().Single<Tools::ToolsUIManager>(); }

void CountUse(const std::string& function) { AnalyticsManager::RegisterEntry("Anatomy/" + function); }

} // namespace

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
    ThemeManager::Instance()->InitializeTheme();
    ShowLogo();
    if (const Handle<PanelBase> menu = _CanvasUIReferencesHolder->_MainMenuPanel)
        _menu = menu->Object().Get<MainMenuPanel>();
    AddFunctions();
    if (_menu)
        CreateMenu();
    FollowRoom();
    AnatomyModule::Instance()->_ResetToolsUI.Add(*_CanvasUIReferencesHolder,
                                                 [this] { Switch("Tools", false); });
    ShowSelectionBox();
    co_await NextFrame();
    co_await WindowManagers::Start();
    AnatomyModule::Instance()->SetModelModeAndNotifyUI = [this](ModelModes mode) { FollowModelMode(mode); };
}

Routine ModelUIManager::End() {
    _Canvas->SetActive(false);
    AnatomyModule::Instance()->SetModelModeAndNotifyUI = nullptr;
    co_await WindowManagers::Stop();
    co_await _CanvasUIReferencesHolder->DestroyFeature();
    _Canvas->Destroy();
    co_await NextFrame();
}

void ModelUIManager::AddFunctions() {
    const Handle<ToggleGroup> modes = _menu ? _menu->_MainFunctionButtonsHolder->Get<ToggleGroup>() : nullptr;
    for (const Mode& mode : Modes)
        AddToggle(mode.id, [this, &mode](bool status) { SwitchMode(mode, status); }, modes);
    AddToggle("Tools", [this](bool status) { OpenTools(status); });
    if (!Platform::Current()._IsWeb())
        AddToggle("Scenes", [this](bool status) {
            if (status)
                CountUse("Scenes");
            MakeRoomAtTheLeft(status);
            SearchUIManager::Instance()->MakeRoom(status);
            WorkSpaceSceneUIManager::Instance()->OpenWorkSpaceScenePanel(status);
        });
    AddToggle("Views", [window = _CanvasUIReferencesHolder->_ViewportPanel](bool status) {
        if (status)
            CountUse("Views");
        if (window)
            window->SetPanelActive(status, false);
    });
    AddSettings("Menu", [this](bool areOpen) {
        if (Platform::Current()._IsPhone()) // where they cover everything
            return;
        SystemsUIManager::Instance()->MakeRoom(areOpen);
        MakeRoomAtTheLeft(areOpen);
        SearchUIManager::Instance()->MakeRoom(areOpen);
    });
    AddButton("Reset", [this] { ResetModel(); });
    AddExit(AppModule::Anatomy);
}

void ModelUIManager::MakeRoomAtTheLeft(bool isNeeded) {
    const CanvasUIReferencesHolder& windows = *_CanvasUIReferencesHolder;
    for (const Handle<PanelBase>& panel :
         {windows._RegionalPanel, windows._ActionsPanel, windows._MicroPanel}) {
        if (const auto window = PanelOf<SidePanel>(panel))
            window->MakeRoom(isNeeded);
    }
    if (const auto* regions = _LeftPanelToggles.Find("Topographic"); regions && (*regions)->IsOn())
        windows._TopographicPanel->SetPanelActive(!isNeeded, false);
}

void ModelUIManager::MakeRoomForTools(bool isNeeded) {
    for (const char* window : {"Scenes", "Menu"}) {
        if (isNeeded)
            Switch(window, false);
    }
    MakeRoomAtTheLeft(isNeeded);
    if (Platform::Current()._IsPhone()) // where they cover half of the body
        SystemsUIManager::Instance()->MakeRoom(isNeeded);
}

void ModelUIManager::CreateMenu() {
    using Edge = SlidingArrow::Edge;
    const bool isPhone = Platform::Current()._IsPhone();
    _menu->SetPanelActive(true, false);
    if (_menu->_MenuPanelArrowPosition)
        _menuArrow = SlidingArrow::Create(*_menu->_MenuPanelArrowPosition, *_menu->_MenuPanelBackground,
                                          isPhone ? Edge::Bottom : Edge::Left, 0.5f);
    if (!isPhone)
        _menu->_MainFunctionButtonRect->SetHeight(UIData()._VerticalItemSize);
    const Place place{_menu->_MainFunctionButtonsHolder->Transform(), _menu->_MainFunctionButtonRect};
    CreateFunctionsMenu(UIData()._ButtonFunctions(), [&](const FunctionData&) { return place; },
                        {"Diagram", "Regional"});
    Switch("Systems", true);
}

void ModelUIManager::ShowLogo() {
    const Handle<Referencies> others = Others();
    if (!others || !others->_Logo)
        return;
    Image& logo = *others->_Logo;
    const auto paint = [&logo](const UITheme& theme) { logo.SetSprite(theme._LogoSprite); };
    paint(ThemeManager::Instance()->_CurrentTheme);
    ThemeManager::Instance()->AddThemeAction(logo, paint);
    logo.Object().Get<Button>()->OnClicked.Add(logo, [] { OpenProductPage(UIData().SITE_URL); });
}

void ModelUIManager::ShowSelectionBox() {
    const Handle<Referencies> others = Others();
    const Handle<Image> picture = others ? others->_BoxSelectionGraphic : nullptr;
    const Handle<SceneObject> player = Session::Current()._PlayerController;
    const auto selection = player ? player->FindInChildren<BoxSelectionController>() : nullptr;
    if (!selection || !picture)
        return;
    selection->OnBox.Add(*picture, [canvas = _Canvas->Get<Canvas>(), picture](const Rect& box) {
        const Vector2 middle = box.Center() - Runtime::Current().Screen().Size() / 2.0f;
        picture->Area().SetSizeDelta(box.Size() / canvas->Scale());
        picture->Area().SetAnchoredPosition(middle / canvas->Scale());
    });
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
    if (status && mode.check != CheckModes::System) // they have the same place
        Switch("Scenes", false);
    if (window)
        window->SetPanelActive(status, false);
    if (status && module->_InitializationFinished) {
        if (mode.check)
            module->SetCheckMode(*mode.check);
        SetLoadingScreenActive(true);
        module->ChangeModelMode(mode.model, [self = Handle(this), &mode] {
            if (!self)
                return;
            self->SetLoadingScreenActive(false);
            if (mode.check == CheckModes::Topographic)
                Topographic::Instance()->CacheSpawnedParts();
        });
        SearchUIManager::Instance()->ClearSearchButtonList();
        if (!isDiagram)
            SetStatusForModelSpecificFunctions(mode.model == ModelModes::Model);
    }
    if (mode.check == CheckModes::Topographic) {
        Tools()->SetUsable(ToolsIds::Multiselect, !status);
        if (!status)
            Topographic::Instance()->ShowLines(false);
    }
    if (isDiagram)
        SetDiagramLocks(status);
    ShareAction(RoomActions::Mode.WithSubKey(mode.action + int(status)), mode.id, status);
}

void ModelUIManager::SetStatusForModelSpecificFunctions(bool status) {
    if (!status)
        SetSearchOff();
    SetSearchInteractable(status);
    Tools()->SetUsable(ToolsIds::Multiselect, status);
}

void ModelUIManager::SetDiagramLocks(bool areLocked) {
    _diagramLock =
        areLocked ? ModelLock{ModelControl::Interact, ModelControl::Move, ModelControl::Zoom} : ModelLock();
    if (!areLocked && !NetworkManager::Instance()->IsEntitled())
        return; // the host decides about the menu of those who may only watch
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
}

void ModelUIManager::FunctionsListener(const std::string& Mode, bool status) {
    const auto* mode = FindMode(Mode);
    if (mode && !Switch(Mode, status) && (*_CanvasUIReferencesHolder).*mode->window)
        TriggerMenuToggleListener(Mode, status); // without a window, there would be no way back
}

void ModelUIManager::FollowRoom() {
    const CanvasUIReferencesHolder& windows = *_CanvasUIReferencesHolder; // they go before the model does
    FollowAction(windows, RoomActions::Mode,
                 [this](const std::string& mode, bool status) { FunctionsListener(mode, status); });
    FollowAction(windows, RoomActions::Reset, [](bool) {
        AnatomyModule::Instance()->ResetAnatomy(); // layers and views too, so that all have the same again
        PartToolsUIManager::s_Instance()->ResetAllTools();
    });
}

void ModelUIManager::FollowModelMode(ModelModes mode) {
    if (mode == ModelModes::Model)
        Switch("Systems", true);
    else if (mode == ModelModes::Action)
        Switch("Actions", true);
    else if (mode == ModelModes::Micro)
        Switch("Microscopic", true);
}

void ModelUIManager::OpenTools(bool status) {
    const Handle<PanelBase> tools = _CanvasUIReferencesHolder->_ToolsPanel;
    if (!tools)
        return;
    if (status)
        CountUse("Tools");
    tools->SetPanelActive(status, false);
    const Vector2 size = AsRect(&tools->Transform())->Size();
    const float room = Platform::Current()._IsPhone() ? size.y : size.x;
    _menu->MoveSelectedObjectDataHolderPanel(status ? room : 0);
    if (const Handle<PanelBase> regions = _CanvasUIReferencesHolder->_TopographicPanel)
        regions->Object().Get<TopographicPanel>()->MoveLeftPanel(size.x, status);
}

void ModelUIManager::ResetModel() {
    CountUse("Reset");
    if (!ShareAction(RoomActions::Reset, true))
        return;
    // Those who may only watch can have chosen another one for themselves.
    ShareAction(RoomActions::Gender, SystemsManager::Instance()->SystemGender() == Gender::MALE);
    AnatomyModule::Instance()->ResetAnatomy();
    PartToolsUIManager::s_Instance()->ResetAllTools();
}

void ModelUIManager::SetLoadingScreenActive(bool status) {
    LoadingUIManager::Instance()->EnableLoadingScreen(status);
}

void ModelUIManager::TriggerPanelStatusToggle() {
    if (_menuArrow)
        _menuArrow->ShowWindow();
    if (!NetworkManager::State().JoinRoomFromLobby) // the host decides about the systems
        SystemsUIManager::Instance()->TriggerPanelStatusToggle();
}

} // namespace Brantor::Anatomy
