/*
 * Builds the rows of the systems window from the interface data and keeps them in step with the
 * model. Begin makes the rows first and subscribes afterwards, so the handlers find the toggles
 * they write to. Clicks go out to SystemsManager; events from the model lead to
 * SetIsOnWithoutNotifySystemTogglesFromRegional, which reads what is shown and passes on to
 * LockSytemButtons and ShowEndsOfMuscleLevels. These updates don't notify, so they aren't taken
 * for clicks. The lock and the muscle level are kept in SystemsManager, not here.
 */
#include "anatomy_ui/views/SystemsUIManager.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/RegionalManager.h"
#include "anatomy/SystemsManager.h"
#include "anatomy_ui/shell/CanvasUIReferencesHolder.h"
#include "anatomy_ui/shell/ModelUIManager.h"
#include "anatomy_ui/views/SystemsPanel.h"
#include "engine/Log.h"
#include "engine/Runtime.h"
#include "multiuser/bus/NetworkManager.h"
#include "ui/factory/AppUIManager.h"
#include "ui/factory/ElementParts.h"
#include "ui/languages/LanguagesController.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

#include <algorithm>

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

// This system has a place and a holder of its own, and its toggle decides whether the muscle
// buttons can be used.
constexpr const char* Muscles = "S03";
constexpr float DividerHeight = 17;

const UIInitializationSettings& Data() { return UIData(); }

/// Null, and an entry in the log, where the interface data lacks it.
const FunctionData* FindFunction(const std::string& id) {
    // The pointer returned leads into the interface data. Callers leave out the one control when
    // it is null, and the rest of the window is still built.
    for (const FunctionData& function : Data()._AdditionalSystemFunctions) {
        if (function._FunctionID == id)
            return &function;
    }
    Log::Error("The systems window has no function " + id);
    return nullptr;
}

} // namespace

Handle<SystemsUIManager> SystemsUIManager::Instance() {
    return Runtime::Current().Single<SystemsUIManager>();
}

Routine SystemsUIManager::Begin() {
    _systemsPanel = PanelOf<SystemsPanel>(CanvasUIReferencesHolder::s_Instance()->_SystemsPanel);
    if (!_systemsPanel)
        co_return;
    for (const auto& row : {_systemsPanel->_SystemsToggleRect, _systemsPanel->_MuscleSystemToggleHolder,
                            _systemsPanel->_MuscleLevelButtonsHolder})
        row->SetHeight(Data()._VerticalItemSize);
    // With a header there is no arrow, so _arrow stays null and FollowWindows has to test it.
    if (!_systemsPanel->_Header) {
        _arrow = SlidingArrow::Create(*_systemsPanel->_SystemPanelArrowPosition,
                                      *AsRect(&_systemsPanel->Transform()), 0.4f);
        // The shadow goes with the window, or it would remain when the window has slid out.
        _arrow->OnSwitched.Add(*this, [this](bool isShown) { _systemsPanel->_Shadow->SetActive(isShown); });
    }
    CreateSystemToggles();
    co_await FrameEnd();
    CreateMuscleButtons();
    // The divider and the three rows after it are made in the same holder as the systems, in the
    // order of these calls.
    SceneObject& divider = _systemsPanel->_DividerTemplate.Instantiate(Runtime::Current().Scene(),
                                                                       &*_systemsPanel->_SystemButtonHolder);
    AsRect(&divider.Transform())->SetSize({_systemsPanel->_SystemsToggleRect->Width(), DividerHeight});
    CreateLock();
    CreateGenderToggle();
    CreateOutlineToggle();
    if (_systemsPanel->_Header)
        CreateHeaderVR();
    // Follows the creation of the rows, because it colours the dots at once and its handlers use
    // the toggles.
    FollowModel();
    FollowWindows();
    // Comes last, as it measures the holder, which has all its rows only now.
    _systemsPanel->FitHeight();
}

Routine SystemsUIManager::End() {
    Runtime::Current().Drop<SystemsUIManager>(); // with what it has bound
    co_await NextFrame();
}

void SystemsUIManager::CreateSystemToggles() {
    for (const FunctionData& system : Data()._SystemFunctions) {
        // Gets neither a row nor an entry in _systemToggles, so later updates pass it over.
        if (system._FunctionStatus == ItemStatus::Missing)
            continue;
        // Only the place differs: the muscles are in _systemToggles like the other systems and are
        // refreshed with them.
        const bool isMuscles = system._FunctionID == Muscles;
        const SystemsPanel::Rect place =
            isMuscles ? _systemsPanel->_MuscleTogglePosition : _systemsPanel->_SystemsToggleRect;
        const SystemsPanel::Rect parent =
            isMuscles ? _systemsPanel->_MuscleSystemToggleHolder : _systemsPanel->_SystemButtonHolder;
        // The listener copies the id and looks the manager up at the click, so it depends on
        // nothing in this loop.
        AppUIManager::Instance()->CreateMenuToggle(
            _systemsPanel->_RowTemplate, *parent, system._IconID, system._Label, ItemStatus::Active,
            [id = system._FunctionID](bool status) {
                SystemsManager::Instance()->SystemsListener(id, status);
            },
            place, [&](MenuToggleInfo& toggle) { _systemToggles[system._FunctionID] = toggle; }, {},
            system._SecondaryIconID);
    }
}

void SystemsUIManager::CreateMuscleButtons() {
    constexpr float IconSize = 24, IconMiddle = 27; // below the icons of the rows
    const float size = Data()._VerticalItemSize;    // as easy to hit as a row
    // Each entry names the member that receives its button, so that one loop can make and store
    // both.
    const struct {
        const char* function;
        SystemsPanel::Rect place;
        Handle<MenuButtonInfo> SystemsUIManager::* button;
        bool isMore;
    } buttons[] = {
        {"RemoveMuscle", _systemsPanel->_AdjustMusclesRect, &SystemsUIManager::_removeMusclesButtonInfo,
         false},
        {"AddMuscle", _systemsPanel->_AddMusclesRect, &SystemsUIManager::_addMusclesButtonInfo, true}};
    for (const auto& [id, place, button, isMore] : buttons) {
        const FunctionData* function = FindFunction(id);
        // The member then stays null, and ShowEndsOfMuscleLevels leaves both buttons alone.
        if (!function)
            continue;
        // With rows of 40 this is 27 - 20 = 7: a square of 40 that starts 7 in has its middle at
        // 27. The button for more is moved by the same amount the other way.
        const float middle = IconMiddle - size / 2;
        place->SetSize(Vector2(size));
        place->SetAnchoredPosition({isMore ? -middle : middle, 0});
        // The last callback refers to locals of this loop, so it has to run before the call
        // returns.
        AppUIManager::Instance()->CreateIconButton(
            Data()._MenuButtonTemplate, *place->Parent(), function->_IconID, function->_Label,
            function->_FunctionStatus, [isMore] { SystemsManager::Instance()->ChangeMuscleLevel(isMore); },
            place,
            [&](MenuButtonInfo& made) {
                this->*button = made;
                // With rows of 40, (40 - 24) / 2 = 8 is left on each side, so the icon stays at 24
                // however large the button is.
                ElementParts::FillWith(*made._Icon, (size - IconSize) / 2);
            });
    }
}

void SystemsUIManager::CreateLock() {
    const FunctionData* lock = FindFunction("Lock");
    if (!lock)
        return;
    AppUIManager::Instance()->CreateMenuToggle(
        _systemsPanel->_RowTemplate, *_systemsPanel->_SystemButtonHolder, lock->_IconID, lock->_Label,
        lock->_FunctionStatus,
        [this](bool status) {
            // Stored before the refresh, which reads it to decide which toggles are on and which
            // can be used.
            SystemsManager::Instance()->_SystemLock = status;
            SetIsOnWithoutNotifySystemTogglesFromRegional();
        },
        _systemsPanel->_SystemsToggleRect, [this](MenuToggleInfo& toggle) { _lockToggle = toggle; }, {},
        lock->_SecondaryIconID);
}

void SystemsUIManager::CreateGenderToggle() {
    const FunctionData* gender = FindFunction("Gender");
    if (!gender)
        return;
    // The two icons are passed the other way round than for the lock and the systems: the
    // secondary one first.
    AppUIManager::Instance()->CreateMenuToggle(
        _systemsPanel->_RowTemplate, *_systemsPanel->_SystemButtonHolder, gender->_SecondaryIconID,
        gender->_Label, gender->_FunctionStatus,
        [](bool isMale) { SystemsManager::Instance()->GenderListener(isMale); },
        _systemsPanel->_SystemsToggleRect,
        [this](MenuToggleInfo& toggle) {
            _genderToggle = toggle;
            // A copy, because the member is replaced next; calling the member from inside the new
            // action would never end.
            const Action<> paint = toggle._OnChangeTheme;
            // The reference to toggle holds, as the action is stored in that same toggle. The
            // usual painting goes first, or it would cover the colour set after it.
            toggle._OnChangeTheme = [&toggle, paint] { // being male isn't being chosen
                paint();
                toggle._Checkmark->SetColor(
                    ThemeManager::Instance()->_CurrentTheme._LabelButtonColors.normal);
            };
            // Run once by hand, or the checkmark would keep its usual colour until the theme
            // changes.
            toggle._OnChangeTheme();
            // The row starts as male. Later changes come through NotifyGenderToggles, which uses
            // the setter that doesn't notify.
            toggle._Toggle->SetIsOn(true);
        },
        {}, gender->_IconID);
}

void SystemsUIManager::CreateOutlineToggle() {
    AppUIManager::Instance()->CreateMenuToggle(
        _systemsPanel->_RowTemplate, *_systemsPanel->_SystemButtonHolder, "I0122", "QX0391",
        ItemStatus::Active, [](bool status) { SystemsManager::Instance()->OutlineListener(status); },
        _systemsPanel->_SystemsToggleRect, [this](MenuToggleInfo& toggle) { _outlineToggle = toggle; });
}

void SystemsUIManager::CreateHeaderVR() {
    AppUIManager::Instance()->CreateTextLabel(Data()._LabelTemplate, *_systemsPanel->_Header->Parent(),
                                              "Systems", Data()._HeaderTextSettings, _systemsPanel->_Header,
                                              "QX0117", {}, true);
    const SystemsPanel::Rect place = _systemsPanel->_CloseSystemsPosition;
    // Switches "Systems" off through ModelUIManager and doesn't touch the panel itself.
    AppUIManager::Instance()->CreateIconButton(
        Data()._MenuButtonTemplate, *place->Parent(), "I0005", "", ItemStatus::Active,
        [] { ModelUIManager::s_Instance()->Switch("Systems", false); }, place,
        [](MenuButtonInfo& button) { button.Object().SetName("CloseSystems"); });
}

void SystemsUIManager::FollowModel() {
    // One handler serves several events: it reads the whole state anew, so it doesn't matter which
    // came or how often.
    const auto refresh = [this] { SetIsOnWithoutNotifySystemTogglesFromRegional(); };
    const Handle<RegionalManager> regional = RegionalManager::Instance();
    regional->OnPartBundleSpawn.Add(*this, refresh);
    // With merging on, a view is added to what is shown, so the toggles are cleared only without
    // it.
    regional->OnViewOpens.Add(*this, [this, regional](Gender) {
        if (!regional->IsMergeOn())
            UnSelectSystemButtons();
    });
    AnatomyDataManager::Instance()->OnPartBundleDespawn.Add(*this, refresh);
    const Handle<SystemsManager> systems = SystemsManager::Instance();
    systems->OnSystemSwitched.Add(*this, refresh);
    // A single callback that is assigned, not an event with an owner. Nothing unbinds it for this
    // manager, so it holds a handle and tests it at each call. Another assignment would replace
    // it; the same goes for OnMuscleLevelChanged.
    systems->ChangeGenderNotifyUI = [self = Handle(this)](Gender gender) {
        if (self)
            self->NotifyGenderToggles(gender);
    };
    systems->OnMuscleLevelChanged = [self = Handle(this)](int level) {
        if (self)
            self->ColorMuscleLevelDots(level);
    };
    systems->OnOutlineSwitched.Add(
        *this, [this, systems] { _outlineToggle->SetIsOnWithoutNotify(systems->_SkinOutlineIsOn()); });
    // The callback above hears only later changes, so the present level is shown here.
    ColorMuscleLevelDots(systems->MuscleLevel());
    // The dots take their colour from the theme and have to be painted again when it changes.
    ThemeManager::Instance()->AddThemeAction(
        *this, [this, systems](const UITheme&) { ColorMuscleLevelDots(systems->MuscleLevel()); });
}

void SystemsUIManager::NotifyGenderToggles(Gender gender) {
    // Null if the interface data has no "Gender" entry.
    if (!_genderToggle)
        return;
    // On means male. The text is changed with the toggle, so the row names the present gender.
    const bool isMale = gender == Gender::MALE;
    _genderToggle->SetIsOnWithoutNotify(isMale);
    Languages::LanguagesController::Instance()->Translate(*_genderToggle->_Label, isMale ? "Male" : "Female");
}

void SystemsUIManager::SetIsOnWithoutNotifySystemTogglesFromRegional() {
    const Handle<SystemsManager> systems = SystemsManager::Instance();
    // A system that isn't spawned or is hidden is off. One that is shown only in part is off
    // without the lock, so that a click switches it on, and on under the lock, so that a click
    // switches it off.
    const auto& spawned = AnatomyDataManager::Instance()->_SpawnedSystems;
    for (const auto& [id, toggle] : _systemToggles) {
        // A click brings the rest of one that isn't whole; under the lock it can only hide what is there.
        if (toggle)
            toggle->SetIsOnWithoutNotify(spawned.contains(id) && systems->IsShown(id) &&
                                         (systems->_SystemLock || systems->IsWhole(id)));
    }
    // What can be used depends on the same state, so it is brought up to date in the same pass.
    LockSytemButtons();
}

void SystemsUIManager::UnSelectSystemButtons() {
    // Changes only how the toggles look: without notifying, no system is hidden in the model, and
    // the lock isn't touched.
    for (const auto& [id, toggle] : _systemToggles)
        toggle->SetIsOnWithoutNotify(false);
}

void SystemsUIManager::LockSytemButtons() {
    const bool isLocked = SystemsManager::Instance()->_SystemLock; // a reset releases it
    // Written back from the manager, as the lock can change without a click on this row.
    if (_lockToggle)
        _lockToggle->SetIsOnWithoutNotify(isLocked);
    const auto& spawned = AnatomyDataManager::Instance()->_SpawnedSystems;
    // Under the lock only spawned systems can be switched; without it all of them can.
    for (const auto& [id, toggle] : _systemToggles)
        toggle->_Toggle->SetInteractable(!isLocked || spawned.contains(id));
    // Has to follow the loop, because it asks whether the toggle of the muscles is interactable.
    ShowEndsOfMuscleLevels();
}

void SystemsUIManager::ShowEndsOfMuscleLevels() {
    const Handle<MenuToggleInfo>* muscles = _systemToggles.Find(Muscles);
    // Any of these can be lacking if the interface data leaves out its entry; then there is
    // nothing to set.
    if (!muscles || !*muscles || !_addMusclesButtonInfo || !_removeMusclesButtonInfo)
        return;
    const Handle<SystemsManager> systems = SystemsManager::Instance();
    // There is a dot for each level, counted from 0: with three dots, level 2 is the last, as 2 +
    // 1 >= 3.
    const bool isLast = systems->MuscleLevel() + 1 >= int(_systemsPanel->_Dots.size());
    const bool areUsable = (*muscles)->_Toggle->IsInteractable();
    // At the last level the button stays usable while the muscles are hidden, as it can still
    // bring them back.
    _addMusclesButtonInfo->_Button->SetInteractable(areUsable && !(isLast && systems->IsShown(Muscles)));
    _removeMusclesButtonInfo->_Button->SetInteractable(areUsable && systems->MuscleLevel() > 0);
}

void SystemsUIManager::ColorMuscleLevelDots(int level) {
    const UITheme& theme = ThemeManager::Instance()->_CurrentTheme;
    // At level 1 of three dots, 0 and 1 are coloured and 2 is white. The index is cast to int so
    // that a negative level would colour none.
    for (std::size_t i = 0; i < _systemsPanel->_Dots.size(); ++i)
        _systemsPanel->_Dots[i]->SetColor(int(i) <= level ? theme._SelectionColor : Color::White());
    // The level also decides which of the two buttons has anything left to do.
    ShowEndsOfMuscleLevels();
}

void SystemsUIManager::FollowWindows() {
    const Handle<ModelUIManager> windows = ModelUIManager::s_Instance();
    windows->OnWindowsSlideIn.Add(*this, [this] {
        const std::optional<RoomInfo>& room = NetworkManager::State().JoinRoomFromLobby;
        // In a room, only its host lets the window slide in by itself; without a room nobody else
        // decides.
        const bool doesAnotherDecide = room && !NetworkManager::Instance()->IsHostOf(*room);
        if (_arrow && !doesAnotherDecide)
            _arrow->ShowWindow();
    });
    windows->OnRoomNeeded.Add(*this, [this](unsigned sides, bool isNeeded) {
        // The sides are bits of one number, so the window answers whenever Right is among them,
        // whatever else is asked for.
        if (_arrow && sides & ModelUIManager::Right)
            _arrow->MakeRoom(*this, isNeeded);
    });
}

} // namespace Brantor::Anatomy
