/*
 * Builds the canvas of the anatomy module, fills its menu and keeps the menu and the windows in
 * step with the model. CreateCanvas has to run before Begin, which works on the references it
 * stores. A toggle of a mode doesn't open its window itself: it tells the module, and the module's
 * switch event comes back to ShowFunction, which sets the toggle and the window. Tools, Scenes and
 * Views bypass the module and open their windows directly. Windows that share a place are moved or
 * closed by the methods that make room.
 */
#include "anatomy_ui/ModelUIManager.h"

#include "anatomy_ui/MainMenuPanel.h"
#include "anatomy_ui/Referencies.h"
#include "anatomy_ui/SearchUIManager.h"
#include "anatomy_ui/SidePanel.h"
#include "anatomy_ui/SystemsUIManager.h"
#include "anatomy_ui/TopographicPanel.h"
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
#include "tools_ui/ToolsUIManager.h"
#include "ui/services/LoadingUIManager.h"
#include "ui/services/ProductPages.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

#include <algorithm>

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

/// The functions that decide what the model shows, and their windows.
constexpr struct {
    // AddFunctions makes a toggle for each row, and ShowFunction finds the window by the same
    // name, so a name here must match the one the module sends.
    const char* function;
    CanvasUIReferencesHolder::Panel CanvasUIReferencesHolder::* window;
} Windows[] = {
    {"Systems", &CanvasUIReferencesHolder::_SystemsPanel},
    {"Regional", &CanvasUIReferencesHolder::_RegionalPanel},
    {"Topographic", &CanvasUIReferencesHolder::_TopographicPanel},
    {"Microscopic", &CanvasUIReferencesHolder::_MicroPanel},
    {"Actions", &CanvasUIReferencesHolder::_ActionsPanel},
    {"Diagram", &CanvasUIReferencesHolder::_DiagramPanel},
};

// Set by the first object created, which the later ones find in OnCreated and give way to.
Handle<ModelUIManager> s_instance;

/// None on phones and in VR.
Handle<Referencies> Others() {
    // The references are optional, so callers have to be ready for null.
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

// VR is tested before phones, so a device that is both gets the VR canvas. A canvas 1920 wide
// leaves 1440 for _CanvasWidth.
void ModelUIManager::CreateCanvas() {
    constexpr float ShareForWindows = 0.75f;
    const Platform& platform = Platform::Current();
    const Template& canvas = platform._IsVR() ? _vrCanvas : platform._IsPhone() ? _MobileCanvas : _pcCanvas;
    _Canvas = canvas.Instantiate(Scene());
    _CanvasUIReferencesHolder = _Canvas->Get<CanvasUIReferencesHolder>();
    _CanvasWidth = AsRect(&_Canvas->Transform())->Width() * ShareForWindows;
}

// The order matters: the menu is found before AddFunctions, which takes the toggle group from it,
// and the model is followed before CreateMenu switches the systems on, so that this first switch
// is seen too.
Routine ModelUIManager::Begin() {
    co_await _CanvasUIReferencesHolder->InitializeFeature();
    ThemeManager::Instance()->InitializeTheme();
    ShowLogo();
    if (const Handle<PanelBase> menu = _CanvasUIReferencesHolder->_MainMenuPanel)
        _menu = menu->Object().Get<MainMenuPanel>();
    AddFunctions();
    FollowModel();
    if (_menu)
        CreateMenu();
    ShowSelectionBox();
    co_await NextFrame();
    co_await WindowManagers::Start();
}

// The canvas is hidden at once but destroyed last, since the window managers and the references
// are still taken down on it.
Routine ModelUIManager::End() {
    _Canvas->SetActive(false);
    co_await WindowManagers::Stop();
    co_await _CanvasUIReferencesHolder->DestroyFeature();
    _Canvas->Destroy();
    co_await NextFrame();
}

void ModelUIManager::AddFunctions() {
    const Handle<ToggleGroup> modes = _menu ? _menu->_MainFunctionButtonsHolder->Get<ToggleGroup>() : nullptr;
    const auto addMode = [&](const std::string& function) {
        const auto show = [function](bool status) {
            // Switches made while the module is still being set up are not counted as uses. The
            // module is told of them all the same, and of switching off as well as on.
            if (status && AnatomyModule::Instance()->_InitializationFinished)
                CountUse(function);
            AnatomyModule::Instance()->FunctionsListener(function, status);
        };
        AddToggle(function, show, modes);
    };
    for (const auto& [function, window] : Windows)
        addMode(function);
    AddToggle("Tools", [this](bool status) { OpenTools(status); });
    if (!Platform::Current()._IsWeb())
        AddToggle("Scenes", [this](bool status) {
            if (status)
                CountUse("Scenes");
            MakeRoomAtTheLeft(status);
            SearchUIManager::Instance()->MakeRoom(status);
            WorkSpaceSceneUIManager::Instance()->OpenWorkSpaceScenePanel(status);
        });
    // The window is looked up once, when the toggle is added; without one the toggle merely counts
    // its use.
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
    AddButton("Reset", [] {
        CountUse("Reset");
        AnatomyModule::Instance()->ResetForAll();
    });
    AddExit(AppModule::Anatomy);
}

// The side panels move over, but the topographic window is closed and opened again. Its toggle
// tells whether it was in use: with the toggle on, true hides the window and false brings it back;
// with it off, the window isn't touched.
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
        // Closing the tools doesn't bring these back, as they were switched off and not just
        // moved.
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
    // Goes last, when the menu and its arrow are there to show the result.
    Switch("Systems", true);
}

void ModelUIManager::ShowLogo() {
    const Handle<Referencies> others = Others();
    if (!others || !others->_Logo)
        return;
    Image& logo = *others->_Logo;
    const auto paint = [&logo](const UITheme& theme) { logo.SetSprite(theme._LogoSprite); };
    // Painted once by hand, because the action added below is for later changes of the theme.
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
    // The box comes in screen pixels from the corner, while the picture is placed in canvas units
    // from the middle. On a screen of 1920 by 1080 at scale 2, a box of 200 by 100 centred at
    // (1160, 640) gives a size of 100 by 50 at (100, 50).
    selection->OnBox.Add(*picture, [canvas = _Canvas->Get<Canvas>(), picture](const Rect& box) {
        const Vector2 middle = box.Center() - Runtime::Current().Screen().Size() / 2.0f;
        picture->Area().SetSizeDelta(box.Size() / canvas->Scale());
        picture->Area().SetAnchoredPosition(middle / canvas->Scale());
    });
}

void ModelUIManager::FollowModel() {
    const Handle<AnatomyModule> module = AnatomyModule::Instance();
    const CanvasUIReferencesHolder& windows = *_CanvasUIReferencesHolder; // they go before the model does
    module->OnFunctionSwitched.Add(
        windows, [this](const std::string& function, bool status) { ShowFunction(function, status); });
    module->_ResetToolsUI.Add(windows, [this] { Switch("Tools", false); });
}

// Answers the module after it has switched, whoever asked for it. The toggle is therefore set
// without notifying: otherwise it would call FunctionsListener again for a switch already made.
void ModelUIManager::ShowFunction(const std::string& function, bool status) {
    if (const auto* toggle = _LeftPanelToggles.Find(function))
        (*toggle)->SetIsOnWithoutNotify(status);
    if (status && function != "Systems") // they have the same place
        Switch("Scenes", false);
    const auto* shown = std::ranges::find(Windows, function, [](const auto& row) { return row.function; });
    if (const Handle<PanelBase> window = (*_CanvasUIReferencesHolder).*shown->window)
        window->SetPanelActive(status, false);
    // Several parts can be selected where the whole body is shown and not only read about.
    const ModelModes mode = AnatomyModule::Instance()->ModelMode();
    // In the diagram the toggle is left as it was. In the Model mode it can be used unless the
    // function is Topographic, and in the other modes it can't.
    if (mode != ModelModes::Diagram)
        Tools()->SetUsable(ToolsIds::Multiselect, mode == ModelModes::Model &&
                                                      AnatomyModule::Instance()->Function() != "Topographic");
    if (function == "Diagram")
        SetDiagramLocks(status);
}

void ModelUIManager::SetDiagramLocks(bool areLocked) {
    // Kept in a field so that the lock lasts as long as the diagram is open; an empty one replaces
    // it afterwards.
    _diagramLock =
        areLocked ? ModelLock{ModelControl::Interact, ModelControl::Move, ModelControl::Zoom} : ModelLock();
    if (!areLocked && !NetworkManager::Instance()->IsEntitled())
        return; // the host decides about the menu of those who may only watch
    for (const char* function : {"Tools", "Views", "Network"}) {
        const auto* toggle = _LeftPanelToggles.Find(function);
        if (!toggle)
            continue;
        // Switched off with notification, so that an open window closes before its toggle can no
        // longer be used. Unlocking doesn't switch it on again.
        if (areLocked)
            (*toggle)->SetIsOn(false);
        (*toggle)->SetInteractable(!areLocked);
    }
    if (const auto* reset = _LeftPanelButtons.Find("Reset"))
        (*reset)->SetInteractable(!areLocked);
}

void ModelUIManager::OpenTools(bool status) {
    const Handle<PanelBase> tools = _CanvasUIReferencesHolder->_ToolsPanel;
    if (!tools)
        return;
    if (status)
        CountUse("Tools");
    tools->SetPanelActive(status, false);
    // Phones need the height and others the width, to match the axis along which the menu's
    // neighbours slide. A window of 320 by 500 takes 500 on a phone and 320 elsewhere, and closing
    // it passes 0, which sends them home.
    const Vector2 size = AsRect(&tools->Transform())->Size();
    const float room = Platform::Current()._IsPhone() ? size.y : size.x;
    _menu->MoveSelectedObjectDataHolderPanel(status ? room : 0);
    if (const Handle<PanelBase> regions = _CanvasUIReferencesHolder->_TopographicPanel)
        regions->Object().Get<TopographicPanel>()->MoveLeftPanel(size.x, status);
}

void ModelUIManager::SetLoadingScreenActive(bool status) {
    LoadingUIManager::Instance()->EnableLoadingScreen(status);
}

void ModelUIManager::TriggerPanelStatusToggle() {
    // There is no arrow where the menu has no place for it.
    if (_menuArrow)
        _menuArrow->ShowWindow();
    if (!NetworkManager::State().JoinRoomFromLobby) // the host decides about the systems
        SystemsUIManager::Instance()->TriggerPanelStatusToggle();
}

} // namespace Brantor::Anatomy
