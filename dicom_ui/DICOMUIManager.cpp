/*
 * Runs the canvas of the DICOM module: it builds the main menu, starts the window managers and
 * keeps windows and toggles in step with the module. A toggle doesn't open its window itself. It
 * switches the function in DICOMModule, whose OnSwitched then opens or closes the window here, so
 * a click, a window's close button and a change of role take the same path. Begin subscribes to
 * the module, the loader and the network before it starts the window managers, and shows the menu
 * after them.
 */
#include "dicom_ui/DICOMUIManager.h"

#include "core/Platform.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "core/util/AnalyticsManager.h"
#include "dicom/DICOMInfoHolder.h"
#include "dicom/DICOMLoader.h"
#include "dicom/DICOMModule.h"
#include "dicom/SeriesNews.h"
#include "dicom_ui/DICOMMainMenuPanel.h"
#include "dicom_ui/WindowManagers.h"
#include "engine/ui/Sight.h"
#include "interaction/panels/LeftPanelVRUIManager.h"
#include "multiuser/NetworkUIManager.h"
#include "multiuser/bus/NetworkManager.h"
#include "multiuser/windows/InRoomPanel.h"
#include "multiuser/windows/NetworkPanel.h"
#include "ui/factory/AppUIManager.h"
#include "ui/menu/MenuUIController.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/LoadingUIManager.h"
#include "ui/services/Screenshot.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ui/windows/WindowHeader.h"

#include <algorithm>

using namespace Engine;
using namespace Brantor;

/// A toggle of the menu that opens a window.
struct DICOMUIManager::Function {
    // Names the function in the menu, in DICOMModule and in the room's locks alike, so it must be
    // the same in each.
    const char* id;
    Panel DICOMUIManager::* window;
    // The analytics entry written when the function goes on; null writes none.
    const char* usage = nullptr;
    // In headsets: the menu's place is taken, or the tools on the hand open it.
    enum Place { Own, Menus, Tools } place = Own;
};

// FollowModule searches this by id and takes the first match, so ids must be unique and each one
// that the module reports needs a row. "Views" leaves out the last two values and so has no usage
// and the place Own.
const DICOMUIManager::Function DICOMUIManager::Functions[] = {
    {"Library", &DICOMUIManager::_DICOMLibraryPanel, nullptr, Function::Menus},
    {"Colorize", &DICOMUIManager::_DICOMColorizePanel, nullptr, Function::Menus},
    {"Shaders", &DICOMUIManager::_DICOMShadersPanel, nullptr, Function::Menus},
    {"Slicing", &DICOMUIManager::_DICOMSlicingPanel, "Dicom/Tools/Slice", Function::Tools},
    {"Cutoff", &DICOMUIManager::_DICOMCutoffPanel, "Dicom/Tools/Cutoff", Function::Tools},
    {"Scenes", &DICOMUIManager::_DICOMScenesPanel, nullptr, Function::Menus},
    {"Presets", &DICOMUIManager::_DICOMPresetsPanel, nullptr, Function::Menus},
    {"Views", &DICOMUIManager::_ViewportPanel},
    {"Paint", &DICOMUIManager::_DICOMPaintPanel, "Dicom/Tools/Paint", Function::Tools},
    {"Pins", &DICOMUIManager::_DICOMPinsPanel, "Dicom/Tools/Pins", Function::Tools},
    {"Distance", &DICOMUIManager::_DICOMDistancePanel, "Dicom/Tools/Distance", Function::Tools},
    {"Network", &DICOMUIManager::_NetworkPanel, nullptr, Function::Menus},
    {"Share", &DICOMUIManager::_ShareToolPanel, nullptr, Function::Tools},
};

namespace {

constexpr const char* ThemeCategory = "Dicom";

Handle<DICOMUIManager> s_instance;

// True only while the settings are open and the overlap has both width and height. Areas that
// merely touch, say with a common part of 200 by 0, give a minimum of 0 and don't count.
bool LiesBeneathSettings(const SceneObject& window) {
    const Handle<MenuUIController> settings = MenuUIController::Instance();
    const Rect common = AreaOnScreen(settings->Object()).Intersection(AreaOnScreen(window));
    return settings->IsPanelActive() && std::min(common.width, common.height) > 0;
}

} // namespace

Handle<DICOMUIManager> DICOMUIManager::instance() { return s_instance; }

void DICOMUIManager::OnCreated() {
    // A second canvas removes itself and leaves the first one in charge.
    if (s_instance)
        return Destroy();
    s_instance = this;
}

// Works out afresh at each update whether to show the hint: no window of the table is open, the
// room doesn't lock the library, and there is a holder whose volume isn't visible.
void DICOMUIManager::OnLateUpdate(float) {
    const Handle<DICOMInfoHolder> holder = DICOMInfoHolder::instance();
    const bool isWindowOpen = std::ranges::any_of(Functions, [this](const Function& function) {
        const Panel window = this->*function.window;
        return window && window->IsPanelActive();
    });
    const bool canOpen = !isWindowOpen && !NetworkManager::Instance()->IsLockedInDicom("Library");
    _NoVolume->SetActive(canOpen && holder && !holder->IsDICOM_Visible());
}

Routine DICOMUIManager::Begin() {
    SetupMainMenu();
    // The hint may be hidden at this moment, so the search has to include inactive objects.
    _NoVolume->FindInChildren<Button>(Inactive::Include)->OnClicked.Add(*this, [this] {
        Switch("Library", true);
    });
    // Subscribed before the first wait, so that what changes while the windows start is followed
    // too.
    FollowModule();
    FollowLoader();
    NetworkManager::Instance()->OnRoleChanged.Add(*this, [this] { FollowRoom(); });
    co_await NextFrame();
    SetupPanels();
    UpdateProgress("Updating Main Menu ");
    co_await DICOMWindowManagers::Start([this](const char* description) { UpdateProgress(description); });
    // Also closes the loading screen, so it waits until the window managers have started.
    ShowMenu();
    const Handle<NetworkUIManager> rooms = NetworkUIManager::Instance();
    using Scheduling::Coroutines::CoroutineInvoker;
    CoroutineInvoker::Instance()->EnlistSequenceFeature(rooms->CheckForJoinLobbyRoom());
    CoroutineInvoker::Instance()->EnlistSequenceFeature(rooms->CheckForCreateLobbyRoom());
}

Routine DICOMUIManager::End() {
    // Hidden first, so the user doesn't see the windows while their managers stop, which may take
    // a while.
    Object().SetActive(false);
    co_await DICOMWindowManagers::Stop();
    ThemeManager::Instance()->ClearThemeCategory(ThemeCategory);
}

void DICOMUIManager::SetupPanels() {
    ThemeManager& themes = *ThemeManager::Instance();
    // The first element is converted by hand because its handle has a more derived type, and a
    // braced list needs a single one. The paint, pins, distance and network windows aren't listed
    // here.
    for (const Panel& panel : {Panel(_DICOMMainMenuPanel), _DICOMLibraryPanel, _DICOMColorizePanel,
                               _DICOMShadersPanel, _DICOMSlicingPanel, _DICOMCutoffPanel, _ShareToolPanel,
                               _DICOMScenesPanel, _DICOMPresetsPanel, _ViewportPanel}) {
        if (panel)
            themes.AddPanelToThemeCategory(ThemeCategory, panel);
    }
    // Comes after the loop, so that the theme finds the panels already registered.
    themes.InitializeTheme();
}

void DICOMUIManager::SetupMainMenu() {
    const DICOMMainMenuPanel& menu = *_DICOMMainMenuPanel;
    if (menu._MinimizeMainBarArrowPosition)
        _mainBarToggle =
            SlidingArrow::Create(*menu._MinimizeMainBarArrowPosition, *menu._PanelBackground, 0.5f);
    if (menu._PanelTitleRect)
        AppUIManager::Instance()->CreateTextLabel(UIData()._LabelTemplate, *menu._PanelTitleRect->Parent(),
                                                  "Main Menu", UIData()._HeaderTextSettings,
                                                  menu._PanelTitleRect, "QX0116", KeepPainted, true);
    AddFunctions();
    CreateFunctionsMenu(UIData()._DICOMButtonFunctions, [&menu](const FunctionData& function) {
        // In a menu with icons, whatever isn't Main goes to the secondary container as an icon. In
        // one without, only Secondary goes there, as a full button, and the rest joins the main
        // toggles.
        const bool isIcon = menu.HasIcons() && function._FunctionPriority != ItemPriority::Main;
        return isIcon || function._FunctionPriority == ItemPriority::Secondary
                   ? Place{*menu._SecondaryContainer(), menu._SecondaryButtonRect(), isIcon}
                   : Place{*menu._ToggleContainer, menu._ToggleRect};
    });
}

void DICOMUIManager::AddFunctions() {
    for (const Function& function : Functions) {
        const Panel window = this->*function.window;
        // In a headset these get no toggle in this menu, but they keep their row, so FollowModule
        // still opens their windows.
        if (function.place == Function::Tools && Platform::Current()._IsVR())
            continue;
        if (window && window->Object().IsSwitchedOn() && // the menu leaves out the others
            !(function.window == &DICOMUIManager::_NetworkPanel && Platform::Current()._IsWeb()))
            AddToggle(function.id, [this, window, &function](bool status) {
                // On a click the module doesn't know the new state yet, so the two differ. When
                // the module has switched first and the toggle merely follows, they are equal. It
                // must be read before the call to Switch below, which would make them equal in
                // both cases.
                const bool isOwnWish = status != DICOMModule::Instance()->IsOn(function.id);
                DICOMModule::Instance()->Switch(function.id, status);
                // Settings that cover the new window give way only if this user opened it. A
                // function that the module switched on by itself leaves them open.
                if (status && isOwnWish && LiesBeneathSettings(window->Object()))
                    Switch("Settings", false);
            });
    }
    AddSettings({}, [this](bool areOpen) { OpenSettings(areOpen); });
    AddButton("Screenshot", [] {
        AnalyticsManager::RegisterEntry("Dicom/Tools/Screenshot");
        Scheduling::Coroutines::CoroutineInvoker::Instance()->Start(TakeScreenshot());
    });
    AddButton("Reset", [hasName = !_DICOMMainMenuPanel->HasIcons()] {
        const auto reset = [] {
            AnalyticsManager::RegisterEntry("Dicom/Reset");
            DICOMModule::Instance()->Reset();
        };
        // Resets at once if the buttons have names or no volume is loaded. Only a menu of icons
        // with a volume present asks first.
        if (hasName || !DICOMInfoHolder::instance()->_Volume)
            return reset();
        DialogueUIManager::Instance()->OpenYesNoDialogue(
            "Reset everything? Marks, cuts and colors will be lost.", reset);
    });
    AddExit(AppModule::Dicom, "QX0272D");
}

void DICOMUIManager::OpenSettings(bool areOpen) {
    InRoomPanel::MakeRoom(Object(), areOpen);
    // Closing the settings activates these again, whatever state they were in before.
    for (const Handle<SceneObject>& behind : _BehindSettings)
        behind->SetActive(!areOpen);
    if (const Handle<SceneObject>& functions = _DICOMMainMenuPanel->_MainFunctionsVR)
        functions->SetActive(!areOpen);
}

void DICOMUIManager::SetUpWindow(PanelBase& window, const std::string& function, const Header& header,
                                 const std::string& title, Action<> onReset) {
    // Goes through the module and not straight to the window, so that the menu's toggle goes off
    // as well. The name is copied because the button outlives this call.
    const auto close = [function] { DICOMModule::Instance()->Switch(function, false); };
    SetUpHeader(window, {header.title, header.close}, title, close,
                Platform::Current()._IsVR() ? "I0005" : "I0120");
    // Without a place for it, onReset is dropped unused.
    if (header.reset)
        AppUIManager::Instance()->CreateIconButton(UIData()._MenuButtonTemplate, *header.reset->Parent(),
                                                   "I0055", "", ItemStatus::Active, std::move(onReset),
                                                   header.reset, KeepPainted);
}

// Returns the label itself, so a caller can change its text later. The place must not be null,
// since its parent takes the new object.
Label& DICOMUIManager::CreateText(const Handle<AnchoredRect>& place, const std::string& textId) {
    return *AppUIManager::Instance()
                ->CreateTextLabel(UIData()._LabelTemplate, *place->Parent(), "", UIData()._BodyTextSettings,
                                  place, textId, KeepPainted)
                .FindInChildren<Label>();
}

void DICOMUIManager::FollowModule() {
    const Handle<DICOMModule> module = DICOMModule::Instance();
    module->OnSwitched.Add(*this, [this](const std::string& id, bool isOn) {
        // Not checked for a miss; an id without a row must not get here.
        const Function* function = std::ranges::find(Functions, id, &Function::id);
        // Only switching on counts as use, not switching off.
        if (isOn && function->usage)
            AnalyticsManager::RegisterEntry(function->usage);
        if (const Panel window = this->*function->window)
            window->SetPanelActive(isOn, false);
        Switch(id, isOn);
        // Comes after SetPanelActive, because ShowMenuVR looks at which windows are open.
        ShowMenuVR();
    });
    // This window can also close on its own; without the call, its function would stay on in the
    // module.
    if (const auto rooms = Window<NetworkPanel>(&DICOMUIManager::_NetworkPanel))
        rooms->OnClosed.Add(*this, [module] { module->Switch("Network", false); });
    module->OnReset.Add(*this, [this] { Switch("Settings", false); });
}

/// Whoever asked for a volume has opened the loading screen.
void DICOMUIManager::FollowLoader() {
    const Handle<DICOMLoader> loader = DICOMLoader::Instance();
    loader->OnShown.Add(*this, [](const DICOMInformationRef& information) {
        LoadingUIManager::Instance()->CloseLoadingScreen();
        const VolumeDatasetRef dataset = DICOMInfoHolder::instance()->_Volume->_GlobalDataset;
        // Without information but with a dataset, the volume is shown all the same, and the user
        // is told what was missing.
        if (!information && dataset)
            TellWhatLacked(*dataset);
    });
    loader->OnFailure.Add(*this, [](const std::string& why) {
        LoadingUIManager::Instance()->CloseLoadingScreen();
        DialogueUIManager::Instance()->OpenOkDialogue(why);
    });
}

// Runs at each change of role, also on leaving a room, when there is no role at all.
void DICOMUIManager::FollowRoom() {
    const Handle<NetworkManager> network = NetworkManager::Instance();
    const Handle<DICOMModule> module = DICOMModule::Instance();
    const std::optional<Wire::Role> role = network->Role();
    // Locks exist only while there is a role, so their absence means that the user has just come
    // in. A later change between roles doesn't close his windows again.
    if (role && role != Wire::Role::Host && !_roomLocks) { // the host's view replaces his own
        for (const Function& function : Functions)
            module->Switch(function.id, false);
    }
    _roomLocks.reset(); // before there are others for the same elements
    if (role)
        _roomLocks.emplace(
            *this, [&](const std::string& id) { return network->IsLockedInDicom(id); },
            Object().Get<NetworkLockUIManager>(), *role);
    // Replaces the previous lock, so a member who gets another role or leaves can zoom again.
    _memberLock = role == Wire::Role::Member ? ModelLock{ModelControl::Zoom} : ModelLock();
    for (const Function& function : Functions) { // its window may have been away
        if (const Panel window = this->*function.window; window && module->IsOn(function.id))
            window->SetPanelActive(true, false);
    }
    ShowMenuVR();
}

// Each call is one step of the second half. The first gives 0.5 + 0.5 * 1 / 10 = 0.55, the third
// 0.65, and the tenth reaches 1. If the number of calls changes, Steps has to change with it.
void DICOMUIManager::UpdateProgress(const std::string& description) {
    constexpr float Steps = 10, Before = 0.5f; // the module's other managers have taken the first half
    ++_modulesLoaded;
    LoadingUIManager::TryRunInstanceMethod([&](LoadingUIManager& screen) {
        screen.LoadingPercent(Before + Before * float(_modulesLoaded) / Steps);
        screen.SetProgressDescription(description);
    });
}

void DICOMUIManager::ShowMenu() {
    _DICOMMainMenuPanel->SetPanelActive(true, false);
    LoadingUIManager::TryRunInstanceMethod([](LoadingUIManager& screen) { screen.CloseLoadingScreen(); });
    if (_mainBarToggle)
        _mainBarToggle->ShowWindow();
    // Pinning decides whether the menu may stay beside an open window, so it is worked out again
    // then.
    if (const auto panel = _DICOMMainMenuPanel->Object().Get<LeftPanelVRUIManager>())
        panel->OnPinned.Add(*this, [this] { ShowMenuVR(); });
}

void DICOMUIManager::ShowMenuVR() {
    const auto panel = _DICOMMainMenuPanel->Object().Get<LeftPanelVRUIManager>();
    // Outside the headset's panel the menu stays as it is, which lets the callers call this
    // without asking for the platform.
    if (!panel)
        return;
    // In a room others switch functions, too, whose windows don't open for everybody.
    const bool isPlaceTaken = std::ranges::any_of(Functions, [this](const Function& function) {
        const Panel window = this->*function.window;
        return function.place == Function::Menus && window && window->IsPanelActive();
    });
    // With the library open and the menu not pinned, the menu goes away; pinned, it stays. An open
    // slicing window doesn't count, as its place is Tools.
    _DICOMMainMenuPanel->SetPanelActive(!isPlaceTaken || panel->IsPinned(), false);
}
