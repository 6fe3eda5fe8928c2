/*
 * Connects the menu's functions with the model and the windows, and decides which windows give way
 * to which. A mode's toggle only asks AnatomyModule to switch; the module's OnFunctionSwitched
 * then leads to ShowFunction, which sets the toggle and opens or closes the window, so a choice
 * from the room takes the same path as one made here. Begin registers the functions, binds the
 * model's events and then builds the menu for a screen or a headset. In a headset the menu and the
 * windows share one place, kept in _CurrentActivePanelVR. FollowRoom rebuilds the locks whenever
 * the user's role changes.
 */
#include "anatomy_ui/menu/MainMenuUIManager.h"

#include "anatomy_ui/menu/MainMenuPanel.h"
#include "anatomy_ui/shell/ModelUIManager.h"
#include "anatomy_ui/shell/SidePanel.h"
#include "anatomy_ui/views/TopographicPanel.h"
#include "core/Platform.h"
#include "core/util/AnalyticsManager.h"
#include "engine/Runtime.h"
#include "engine/ui/ToggleGroup.h"
#include "interaction/camera/ArManager.h"
#include "interaction/panels/LeftPanelVRUIManager.h"
#include "multiuser/bus/NetworkManager.h"
#include "multiuser/windows/InRoomPanel.h"
#include "multiuser/windows/NetworkPanel.h"
#include "tools/GenericToolsManager.h"
#include "tools_ui/ToolsUIManager.h"
#include "ui/factory/AppUIManager.h"
#include "ui/headset/EnvironmentManager.h"
#include "ui/services/ProductPages.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ui/windows/WindowPlace.h"

#include <algorithm>
#include <array>
#include <utility>

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

/// The functions that decide what the model shows, and their windows.
constexpr struct {
    // Pointers to members instead of windows, so that the table can be constant and each lookup
    // reads the window from the present canvas. AddFunctions registers the modes in this order.
    const char* function;
    CanvasUIReferencesHolder::Panel CanvasUIReferencesHolder::* window;
} ModelFunctions[] = {
    {"Systems", &CanvasUIReferencesHolder::_SystemsPanel},
    {"Regional", &CanvasUIReferencesHolder::_RegionalPanel},
    {"Topographic", &CanvasUIReferencesHolder::_TopographicPanel},
    {"Microscopic", &CanvasUIReferencesHolder::_MicroPanel},
    {"Actions", &CanvasUIReferencesHolder::_ActionsPanel},
    {"Diagram", &CanvasUIReferencesHolder::_DiagramPanel},
};

void CountUse(const std::string& function) { AnalyticsManager::RegisterEntry("Anatomy/" + function); }

ModelUIManager& Windows() { return *ModelUIManager::s_Instance(); }

const CanvasUIReferencesHolder& Panels() { return *CanvasUIReferencesHolder::s_Instance(); }

/// Of one that decides what the model shows. Null for others, and where the canvas has none.
Handle<PanelBase> WindowOf(const std::string& function) {
    const auto* shown =
        std::ranges::find(ModelFunctions, function, [](const auto& row) { return row.function; });
    return shown == std::end(ModelFunctions) ? nullptr : Panels().*shown->window;
}

Handle<Tools::ToolsUIManager> Tools() { return Runtime::Current().Single<Tools::ToolsUIManager>(); }

/// With the tools and another window open, the body and a part's window need room, too.
bool HasRoomBesideTools() {
    constexpr float Needed = 1700; // canvas units
    // Where windows can't be dragged the width doesn't matter. Elsewhere a canvas of 1700 has room
    // and one of 1699 hasn't.
    return !Platform::Current().WindowsCanBeDragged() ||
           AsRect(&Windows()._Canvas->Transform())->Width() >= Needed;
}

/// On phones they lie above the tools, for which one held sideways isn't high enough.
bool HaveScenesRoomWithTools() {
    const AnchoredRect& canvas = *AsRect(&Windows()._Canvas->Transform());
    // A phone's canvas of 800 by 1600 has room, one of 1600 by 800 or a square one hasn't.
    return Platform::Current()._IsPhone() ? canvas.Height() > canvas.Width() : HasRoomBesideTools();
}

void LeaveRoomForTools(bool areOpen) {
    // When the tools close this is false, so the calls below give the room back. Scenes and rooms
    // that were closed for the tools stay closed.
    const bool needThem = areOpen && !HasRoomBesideTools();
    if (areOpen && !HaveScenesRoomWithTools())
        Windows().Switch("Scenes", false);
    if (needThem)
        Windows().Switch("Network", false);
    Windows().MakeRoom("Tools", ModelUIManager::Left, needThem);
    const Handle<PanelBase> part = Panels()._PartToolsPanel;
    if (const auto place = part ? part->Object().Get<WindowPlace>() : nullptr)
        place->LeaveRoom(needThem);
}

/// Others take them out of nobody's hand.
void TakeRoomOfTools(bool hasRoom = HasRoomBesideTools()) {
    // The default argument is evaluated at every call, so it goes by the canvas's width at that
    // moment. A change that comes from the room leaves the tools open even without room.
    if (!hasRoom && !NetworkManager::SentFromNet())
        Windows().Switch("Tools", false);
}

void OpenTools(bool status) {
    const Handle<PanelBase> tools = Panels()._ToolsPanel;
    if (!tools)
        return;
    if (status)
        CountUse("Tools");
    else
        Tools()->EndOpenTool();
    // This can close scenes and rooms, and it runs for closing too, where it takes the claim on
    // the left side back.
    LeaveRoomForTools(status);
    tools->SetPanelActive(status, false);
    if (Platform::Current()._IsVR()) // they lie on a hand
        return;
    // The menu gets 0 when the tools close, which sends its neighbours home. The regions get the
    // full width both times and learn the direction from the status.
    const Vector2 size = AsRect(&tools->Transform())->Size();
    PanelOf<MainMenuPanel>(Panels()._MainMenuPanel)
        ->MoveSelectedObjectDataHolderPanel(status ? size : Vector2(0));
    if (const auto regions = PanelOf<TopographicPanel>(Panels()._TopographicPanel))
        regions->MoveLeftPanel(size.x, status);
}

/// For a window that shows what the model can be.
void TakePlaceBesideMenu() {
    Windows().Switch("Scenes", false);
    Windows().Switch("Network", false);
    TakeRoomOfTools();
}

/// Whoever chooses a function that is on wants its window, where that isn't in sight: something else stands
/// in its place, or the user has slid it away. False when it is there, or can't come.
bool BringBack(const std::string& function) {
    const Handle<PanelBase> window = WindowOf(function);
    if (!window)
        return false;
    // The window may be inactive just now, and its arrow with it, so inactive children are
    // searched as well.
    const Handle<SlidingArrow> arrow = window->Object().FindInChildren<SlidingArrow>(Inactive::Include);
    // A window without an arrow can't be slid away, so for it being active is enough.
    const auto isInSight = [&] { return window->IsPanelActive() && (!arrow || arrow->IsWindowShown()); };
    if (isInSight())
        return false;
    Windows().Switch("Menu", false);
    TakePlaceBesideMenu();
    // Asked again, because closing the settings, scenes or tools may already have brought the
    // window back. If not, its arrow slides it in, or, where it has none, the tools' claim on the
    // left side is lifted.
    if (!isInSight())
        arrow ? arrow->BringBack() : Windows().MakeRoom("Tools", ModelUIManager::Left, false);
    // If this is still false, the caller goes on and switches the function off.
    return isInSight();
}

/// The list comes also where it would give way to what one looks at.
void KeepBeside(const std::string& function) {
    const Handle<PanelBase> window = WindowOf(function);
    if (const auto arrow = window ? window->Object().FindInChildren<SlidingArrow>() : nullptr)
        arrow->BringBack();
}

/// In a headset scenes and rooms stand where the menu does, or the window that has taken its place.
void LeaveMenusPlace(bool toOther) {
    const Handle<PanelBase> there = Windows()._CurrentActivePanelVR;
    const auto menu = there ? there->Object().Get<LeftPanelVRUIManager>() : nullptr;
    // A pinned menu is left as it is. Anything else in the place hides when the other window comes
    // and returns when that one goes.
    if (there && !(menu && menu->IsPinned()))
        there->SetPanelActive(!toOther, false);
}

bool IsMenusPlaceLeft() {
    return std::ranges::any_of(
        std::array{Panels()._ScenesPanel, Panels()._NetworkPanel},
        [](const Handle<PanelBase>& other) { return other && other->IsPanelActive(); });
}

/// A room keeps some from its members, while the model shows there what the host chooses.
bool CanOpen(const Handle<PanelBase>& window) { return window && !window->ActiveException; }

/// For a window that covers them and the chat.
void HideMembers(bool areHidden) { InRoomPanel::MakeRoom(*Windows()._Canvas, areHidden); }

void OpenRooms(bool status) {
    if (status) {
        CountUse("Network");
        // Where scenes were open, their listener gives the place back to the menu. LeaveMenusPlace
        // below clears it again for the rooms, so it has to run after this.
        Windows().Switch("Scenes", false); // they have the same place
        Windows().Switch("Menu", false);
        TakeRoomOfTools();
    }
    if (!Platform::Current().WindowsCoverModel())
        Windows().MakeRoom(
            "Network", ModelUIManager::Left | ModelUIManager::Right | ModelUIManager::BesideRight, status);
    LeaveMenusPlace(status);
    Panels()._NetworkPanel->SetPanelActive(status, false);
}

} // namespace

Routine MainMenuUIManager::Begin() {
    _menu = PanelOf<MainMenuPanel>(Panels()._MainMenuPanel);
    // CreateMenu ends by switching "Systems" on. By then the toggle's listener has to exist and
    // the model's events have to be bound, or no window would open.
    AddFunctions();
    FollowModel();
    // The header belongs to the headset's menu, so its presence chooses the layout, here and in
    // the methods below.
    if (_menu)
        _menu->_Header ? CreateMenuVR() : CreateMenu();
    NetworkManager::Instance()->OnRoleChanged.Add(*this, [this] { FollowRoom(); });
    co_await NextFrame();
}

Routine MainMenuUIManager::End() {
    Runtime::Current().Drop<MainMenuUIManager>(); // with what it has bound
    co_await NextFrame();
}

void MainMenuUIManager::AddFunctions() {
    ModelUIManager& windows = Windows();
    const Handle<ToggleGroup> modes = _menu ? _menu->_MainFunctionButtonsHolder->Get<ToggleGroup>() : nullptr;
    const auto addMode = [&](const std::string& function) {
        // Function and group are captured by value, because the listener outlives this method and
        // the string made for the call.
        const auto show = [function, modes](bool status) {
            // A mode goes off for two reasons: another one of the group came on, or the user chose
            // the same one again. An active toggle in the group tells the first case from the
            // second. Without a group it is always the second.
            const bool isAnotherChosen = modes && modes->Active();
            // Choosing "Systems" again while its list is slid away, for example, slides the list
            // in and puts the toggle back on. Notifying here would run this listener once more.
            if (!status && !isAnotherChosen && BringBack(function))
                return (*Windows()._LeftPanelToggles.Find(function))->SetIsOnWithoutNotify(true);
            // While the module is still initializing, a function that comes on is passed to it,
            // but neither counted as used nor made to bring its list back.
            const bool isWanted = status && AnatomyModule::Instance()->_InitializationFinished;
            if (isWanted)
                CountUse(function);
            AnatomyModule::Instance()->FunctionsListener(function, status);
            // Between two modes the model never has nothing chosen, so this is left out when
            // another one takes over.
            if (!status && !isAnotherChosen)
                AnatomyModule::Instance()->ReturnFromNothing();
            if (isWanted && function == "Systems")
                KeepBeside(function);
        };
        windows.AddToggle(function, show, modes);
    };
    for (const auto& [function, window] : ModelFunctions)
        addMode(function);
    if (const auto rooms = PanelOf<NetworkPanel>(Panels()._NetworkPanel);
        rooms && !Platform::Current()._IsWeb()) {
        windows.AddToggle("Network", OpenRooms);
        // The window can close by itself, and the toggle has to go off with it. OpenRooms then
        // gives the place back.
        rooms->OnClosed.Add(*this, [] { Windows().Switch("Network", false); });
    }
    windows.AddToggle("Tools", OpenTools);
    if (!Platform::Current()._IsWeb())
        windows.AddToggle("Scenes", [window = Panels()._ScenesPanel](bool status) {
            if (status) {
                CountUse("Scenes");
                Windows().Switch("Network", false);
                Windows().Switch("Menu", false);
                // Scenes bring their own test, the same one that LeaveRoomForTools uses. So on an
                // upright phone both can stay open, whichever came first.
                TakeRoomOfTools(HaveScenesRoomWithTools());
            }
            Windows().MakeRoom("Scenes", ModelUIManager::Left | ModelUIManager::BesideRight, status);
            LeaveMenusPlace(status);
            if (window)
                window->SetPanelActive(status, false);
        });
    if (const Handle<ArManager> room = ArManager::Current(); room && ArSession::IsOffered()) {
        windows.AddToggle("AR", [room](bool status) {
            if (Platform::Current().WindowsCoverModel())
                Windows().MakeRoom("AR", ModelUIManager::Left | ModelUIManager::Right, status);
            room->ToggleAR(status);
        });
        // The session can also end without the toggle, which then has to follow.
        room->OnArDisabled.Add(*this, [] { Windows().Switch("AR", false); });
    }
    windows.AddToggle("Views", [window = Panels()._ViewportPanel](bool status) {
        if (status)
            CountUse("Views");
        if (window)
            window->SetPanelActive(status, false);
    });
    windows.AddSettings("Menu", [menu = _menu](bool areOpen) {
        // In a headset the settings replace the main buttons and the windows in _BehindSettings,
        // which come back when they close.
        if (menu && menu->_Header) {
            menu->_MainFunctionButtonsHolder->SetActive(!areOpen);
            for (const Handle<SceneObject>& window : menu->_BehindSettings)
                window->SetActive(!areOpen);
        }
        if (areOpen) {
            Windows().Switch("Network", false);
            Windows().Switch("Scenes", false);
        }
        // The rest is for settings that stand beside the model: there the members are hidden and
        // both sides claimed, for as long as the settings are open.
        if (Platform::Current().WindowsCoverModel())
            return;
        HideMembers(areOpen);
        Windows().MakeRoom("Menu", ModelUIManager::Left | ModelUIManager::Right | ModelUIManager::BesideRight,
                           areOpen);
    });
    if (Platform::Current()._IsVR() && !Platform::Current()._IsWeb()) // the settings would cover the help
        Runtime::Current().Single<ProductPageViewer>()->OnOpened.Add(
            *this, [](const std::string&) { Windows().Switch("Menu", false); });
    if (Platform::Current()._IsVR())
        windows.AddButton("Environment", [] { EnvironmentManager::Instance()->CycleEnvironmets(); }, "Views");
    else
        windows.AddButton("Reset", [] {
            CountUse("Reset");
            AnatomyModule::Instance()->ResetForAll();
        });
    windows.AddExit(AppModule::Anatomy);
}

void MainMenuUIManager::CreateMenu() {
    _menu->SetPanelActive(true, false);
    if (_menu->_MenuPanelArrowPosition) {
        _menuArrow =
            SlidingArrow::Create(*_menu->_MenuPanelArrowPosition, *_menu->_MenuPanelBackground, 0.5f);
        // Lists that slide out from behind the menu move with its edge, or they would be left
        // standing when it goes.
        _menuArrow->OnSwitched.Add(*_menu, [menu = _menu](bool isShown) { menu->TakeListsAlong(isShown); });
    }
    const FunctionMenu::Place place{_menu->_MainFunctionButtonsHolder->Transform(),
                                    _menu->_MainFunctionButtonRect};
    Windows().CreateFunctionsMenu(UIData()._ButtonFunctions(), [&](const FunctionData&) { return place; },
                                  {"Diagram", "Regional"});
    // Goes through the listener from AddFunctions, so the module learns of it and opens the list
    // by way of ShowFunction.
    Windows().Switch("Systems", true);
}

void MainMenuUIManager::CreateMenuVR() {
    // The menu itself holds the place until GiveMenusPlace hands it to a window. ShowMenuVR
    // compares with this.
    Windows()._CurrentActivePanelVR = _menu;
    _menu->SetPanelActive(true, false);
    AppUIManager::Instance()->CreateTextLabel(UIData()._LabelTemplate, *_menu->_Header->Parent(), "Main Menu",
                                              UIData()._HeaderTextSettings, _menu->_Header, "QX0116", {},
                                              true);
    const Handle<LeftPanelVRUIManager> panel = _menu->Object().Get<LeftPanelVRUIManager>();
    panel->OnPinned.Add(*this, [this] { ShowMenuVR(); });
    // Scenes come first, whatever their priority, if the panel has a place of their own for them.
    // Then main functions go to the large buttons and the remaining ones to the secondary holder.
    const auto placeOf = [&](const FunctionData& data) -> FunctionMenu::Place {
        if (const auto& scenes = panel->SceneToggleRectTransform(); data._FunctionID == "Scenes" && scenes) {
            scenes->Parent()->Object().SetActive(true); // nothing stands there without it
            return {*scenes->Parent(), scenes, true};
        }
        if (data._FunctionPriority == ItemPriority::Main)
            return {_menu->_MainFunctionButtonsHolder->Transform(), _menu->_MainFunctionButtonRect};
        return {*_menu->_SecondaryFunctionButtonsHolder, _menu->_VRSecondaryFunctionsRectTransform, true};
    };
    Windows().CreateFunctionsMenu(UIData()._ButtonFunctions(), placeOf);
}

void MainMenuUIManager::ShowMenuVR() {
    // The place is free when the menu holds it and neither scenes nor rooms are open over it. A
    // pinned menu is shown regardless.
    const bool isPlaceFree = Windows()._CurrentActivePanelVR == _menu && !IsMenusPlaceLeft();
    _menu->SetPanelActive(isPlaceFree || _menu->Object().Get<LeftPanelVRUIManager>()->IsPinned(), false);
}

void MainMenuUIManager::GiveMenusPlace(const Handle<PanelBase>& window) {
    // Null, or a window that the room keeps from this user, leaves the place to the menu, so it
    // doesn't stay empty.
    Windows()._CurrentActivePanelVR = CanOpen(window) ? window : Handle<PanelBase>(_menu);
    ShowMenuVR();
}

void MainMenuUIManager::ShowInMenusPlace(const std::string& function, bool status) {
    GiveMenusPlace(status ? WindowOf(function) : nullptr);
    // In a room, a function that only chooses parts may close without changing the mode, so the
    // model stays as everyone has it. Otherwise closing a function leaves the model without a
    // mode.
    const bool isBodyOfAll = NetworkManager::Instance()->Role() && AnatomyModule::OnlyChoosesParts(function);
    if (!status && !isBodyOfAll)
        AnatomyModule::Instance()->ChangeModelMode(ModelModes::None);
}

void MainMenuUIManager::FollowModel() {
    const Handle<AnatomyModule> module = AnatomyModule::Instance();
    module->OnFunctionSwitched.Add(
        *this, [this](const std::string& function, bool status) { ShowFunction(function, status); });
    module->_ResetToolsUI.Add(*this, [] {
        if (!NetworkManager::SentFromNet()) // else he goes on with what he has in hand
            Windows().Switch("Tools", false);
    });
    // The arrow is made later, in CreateMenu, and not on every menu, so it is looked up when the
    // event comes.
    Windows().OnWindowsSlideIn.Add(*this, [this] {
        if (_menuArrow)
            _menuArrow->ShowWindow();
    });
    if (!Platform::Current().WindowsCoverModel()) // else lists are at the other side
        Windows().OnListBroughtBack.Add(*this, TakePlaceBesideMenu);
    // The body's regions stand where others do, in columns that don't slide.
    Windows().OnRoomNeeded.Add(*this, [module](unsigned sides, bool isNeeded) {
        // A claim on the right side alone doesn't touch the regions. They return when the left is
        // free again.
        if (sides & ModelUIManager::Left && module->Function() == "Topographic")
            Panels()._TopographicPanel->SetPanelActive(!isNeeded, false);
    });
}

void MainMenuUIManager::ShowFunction(const std::string& function, bool status) {
    // The module has already switched. With a notification the toggle's listener would ask it to
    // do so again.
    if (const auto* toggle = Windows()._LeftPanelToggles.Find(function))
        (*toggle)->SetIsOnWithoutNotify(status);
    const Handle<PanelBase> window = WindowOf(function);
    // On a screen "Systems" closes nothing, as it is also what the menu starts with. A window that
    // can't open here doesn't push others away either, while a function without a window does.
    if (status && (function != "Systems" || Windows()._CurrentActivePanelVR) && (!window || CanOpen(window)))
        TakePlaceBesideMenu();
    if (window)
        window->SetPanelActive(status, false);
    // TakePlaceBesideMenu leaves the tools open when the change comes from the room. So they claim
    // the left side again, and the new window gives way to them.
    if (status && NetworkManager::SentFromNet() && Panels()._ToolsPanel &&
        Panels()._ToolsPanel->IsPanelActive()) // he may be drawing where it would come
        Windows().MakeRoom("Tools", ModelUIManager::Left, true);
    if (_menu && _menu->_Header)
        ShowInMenusPlace(function, status);
    // Several parts can be selected where the whole body is shown and not only read about.
    const ModelModes mode = AnatomyModule::Instance()->ModelMode();
    // With "Systems" in Model mode the tool is usable, with "Topographic" it isn't. A diagram
    // leaves the setting as it was.
    if (mode != ModelModes::Diagram)
        Tools()->SetUsable(ToolsIds::Multiselect, mode == ModelModes::Model &&
                                                      AnatomyModule::Instance()->Function() != "Topographic");
    if (function == "Diagram")
        SetDiagramLocks(status);
}

void MainMenuUIManager::SetDiagramLocks(bool areLocked) {
    // An empty lock replaces the held one, which gives the controls back.
    if (!areLocked)
        _diagramLock = ModelLock();
    else if (Platform::Current()._IsVR()) // hands still turn the part, and move it nearer
        _diagramLock = {ModelControl::Interact};
    else
        _diagramLock = {ModelControl::Interact, ModelControl::Move, ModelControl::Zoom};
    // The reverse of the settings' case: only a diagram that covers the model also covers the
    // members.
    if (Platform::Current().WindowsCoverModel())
        HideMembers(areLocked);
    // Has to come before the loop, which closes the tools and thereby ends the open tool. It is
    // remembered only when the diagram came from the room, not when the user opened it.
    if (areLocked && NetworkManager::SentFromNet() && Panels()._ToolsPanel->IsPanelActive())
        _toolBefore = Brantor::Tools::GenericToolsManager::s_Instance()->CurrentTool;
    for (const char* function : {"Tools", "Views", "Network"}) {
        const auto* toggle = Windows()._LeftPanelToggles.Find(function);
        if (!toggle)
            continue;
        // Closing happens only on locking. Afterwards the toggles can be used again, but "Views"
        // and "Network" stay closed.
        if (areLocked)
            (*toggle)->SetIsOn(false);
        (*toggle)->SetInteractable(!areLocked);
    }
    if (const auto* reset = Windows()._LeftPanelButtons.Find("Reset"))
        (*reset)->SetInteractable(!areLocked);
    // Taken out and cleared, so the tool comes back once and not after a later diagram too.
    const auto before = areLocked ? std::nullopt : std::exchange(_toolBefore, {});
    // If the room has locked the tools meanwhile, they stay closed and the remembered tool is
    // forgotten. With none remembered as the tool, just the panel opens.
    if (before && !NetworkManager::Instance()->IsLockedInAnatomy("Tools")) {
        Windows().Switch("Tools", true);
        if (*before != ToolsIds::none)
            Tools()->GetUITool(*before)->ToggleTool(true);
    }
}

void MainMenuUIManager::FollowRoom() {
    const Handle<NetworkManager> network = NetworkManager::Instance();
    const std::optional<Wire::Role> role = network->Role();
    _roomLocks.reset(); // before there are others for the same elements
    // Both locks are emptied first and filled again only for a role that needs them, so leaving
    // the room frees everything.
    _memberLock = ModelLock();
    if (role) {
        const auto isLocked = [&](const std::string& function) {
            return network->IsLockedInAnatomy(function);
        };
        // The user's own; the model's follow the host. In his living room he wouldn't see what the others do.
        for (const char* function : {"Tools", "Scenes", "Views", "AR"}) {
            // What the new role may not use is closed before its toggle is locked, or the user
            // couldn't close it any more.
            if (isLocked(function))
                Windows().Switch(function, false);
        }
        _roomLocks.emplace(Windows(), isLocked, Windows()._Canvas->Get<NetworkLockUIManager>(), *role);
    }
    using enum ModelControl;
    // Only a plain member is held back. A host, a member with rights and a user outside a room
    // keep all controls.
    if (role == Wire::Role::Member) // hands still point, and read names
        _memberLock = Platform::Current()._IsVR() ? ModelLock{Select, Turn, Move, Zoom}
                                                  : ModelLock{Interact, Select, Turn, Move, Zoom};
    // The window of what the model shows may have been away. Whoever gets rights while there is something to
    // see hasn't asked for the list.
    const Handle<AnatomyModule> module = AnatomyModule::Instance();
    const Handle<PanelBase> window = WindowOf(module->Function());
    const auto list = PanelOf<SidePanel>(window);
    // For such a user the hidden list opens beyond the edge, where it doesn't cover the model. In
    // the other cases the window is simply shown.
    if (list && !list->IsPanelActive() && role == Wire::Role::MemberWithRights && module->IsAnythingChosen())
        list->OpenBeyondEdge();
    else if (window)
        window->SetPanelActive(true, false);
    // A window that was kept from the user under the old role may open under the new one, or the
    // reverse, so the place is given out anew.
    if (_menu && _menu->_Header)
        GiveMenusPlace(window);
}

} // namespace Brantor::Anatomy
