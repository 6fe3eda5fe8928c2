/*
 * Collects what a module's functions do and turns them into menu toggles and buttons. The Add
 * methods fill a map by id; CreateFunctionsMenu then goes through the interface data, takes the
 * entries that Find lets through and has AppUIManager build them. It has to come after the Add
 * calls, since a function added later gets no element from it. Finished elements are kept by room
 * name, by which Switch reaches the toggles, whereas TriggerMenuToggleListener goes by id and runs
 * the action directly.
 */
#include "ui/menu/FunctionMenu.h"

#include "core/ModuleSwitch.h"
#include "multiuser/bus/NetworkManager.h"
#include "ui/factory/AppUIManager.h"
#include "ui/languages/LanguagesController.h"
#include "ui/menu/MenuUIController.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/WayBack.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

#include <algorithm>
#include <utility>

namespace Brantor {

using namespace Engine;

namespace {

void AskToLeave(AppModule module, const std::string& question) {
    DialogueUIManager::Instance()->OpenYesNoDialogue(question,
                                                     [module] { ModuleSwitch::Current().Close(module); });
}

/// Whoever came here for a room leaves that, too.
FunctionData ForRoom(FunctionData exit) {
    // The argument is a copy, so the caller still has the plain icon and label to go back to.
    const RoomState& room = NetworkManager::State();
    if (room.JoinRoomFromLobby || room.CreateRoomFromLobby) {
        exit._IconID = exit._SecondaryIconID;
        exit._Label = "QX0097";
    }
    return exit;
}

/// As it is called without a room, once there is none any more: the user may have been refused.
void NameAfterRoom(MenuButtonInfo& exit, const FunctionData& data) {
    const Handle<NetworkManager> network = NetworkManager::Instance();
    // The data is captured by value, as the listener outlives the call. It does nothing while
    // there is a role and puts the plain icon and label back once there is none.
    network->OnRoleChanged.Add(exit, [network, data, exit = Handle(&exit)] {
        if (network->Role())
            return;
        exit->_Icon->SetSprite(AppUIManager::Instance()->GetWhiteIcon(data._IconID));
        Languages::LanguagesController::Instance()->Translate(*exit->_Label, data._Label);
    });
}

} // namespace

void FunctionMenu::CreateDivider(Engine::Transform& parent) {
    AppUIManager::Instance()->CreateMenuDivider(parent, 0);
}

void FunctionMenu::AddToggle(const std::string& id, Action<bool> onSwitched, Handle<ToggleGroup> group,
                             const std::string& roomName) {
    // Replaces the whole entry, so of an id added twice only the last one counts.
    _functions[id] = {
        .onSwitched = std::move(onSwitched), .roomName = roomName.empty() ? id : roomName, .group = group};
}

void FunctionMenu::AddButton(const std::string& id, Action<> onClicked, const std::string& roomName) {
    _functions[id] = {.onClicked = std::move(onClicked), .roomName = roomName.empty() ? id : roomName};
}

void FunctionMenu::AddSettings(const std::string& roomName, Action<bool> onSwitched) {
    // The wrapper is never empty, so Find accepts the toggle even when the caller gives no action
    // of its own.
    const auto open = [onSwitched](bool on) {
        MenuUIController::Instance()->SetPanelActive(on, true);
        onSwitched(on);
    };
    AddToggle("Settings", open, {}, roomName);
    // Must follow AddToggle, which overwrites the entry and would leave this action empty.
    _functions["Settings"].onMade = [](Toggle& toggle) {
        // The window's close button works through the toggle, whose action then closes the panel,
        // so that the two agree.
        MenuUIController::Instance()->OnCloseButtonClicked = [toggle = Handle(&toggle)] {
            if (toggle)
                toggle->SetIsOn(false);
        };
    };
}

void FunctionMenu::AddExit(AppModule module, const std::string& question) {
    AddButton("Exit", [module, question] { AskToLeave(module, question); });
}

void FunctionMenu::CreateFunctionsMenu(const std::vector<FunctionData>& functions, const PlaceOf& placeOf,
                                       const std::vector<std::string>& lastOfGroups) {
    bool hasItems = false; // since the last divider
    for (const FunctionData& data : functions) {
        if (const Function* function = Find(data)) {
            hasItems = true;
            if (data._ItemType == ItemType::Toggle)
                CreateToggle(data, *function, placeOf(data));
            else
                CreateButton(data, *function, placeOf(data));
        }
        // Outside the test above, so that a group whose last function is left out still gets its
        // divider. The flag is reset only at a group's end: with A, B, C, D, groups ending in B
        // and D, and C and D left out, a divider follows B, but none follows D, as the flag is
        // still false there. placeOf must therefore have an answer for left-out functions, too.
        if (std::ranges::count(lastOfGroups, data._FunctionID) && std::exchange(hasItems, false))
            CreateDivider(placeOf(data).parent);
    }
}

const FunctionMenu::Function* FunctionMenu::Find(const FunctionData& data) const {
    const auto found = _functions.find(data._FunctionID);
    if (data._FunctionStatus == ItemStatus::Missing || found == _functions.end())
        return nullptr;
    const Function& function = found->second;
    // The action must suit the kind that the data asks for: an id added with AddButton but listed
    // as a toggle is left out.
    const bool fits =
        data._ItemType == ItemType::Toggle ? bool(function.onSwitched) : bool(function.onClicked);
    return fits ? &function : nullptr;
}

void FunctionMenu::CreateToggle(const FunctionData& data, const Function& function, const Place& place) {
    // The callback captures by reference and so must have run by the time CreateMenuToggle
    // returns.
    AppUIManager::Instance()->CreateMenuToggle(UIData()._MenuToggleTemplate, place.parent, data._IconID,
                                               place.isTile ? "" : data._Label, data._FunctionStatus,
                                               function.onSwitched, place.rect, [&](MenuToggleInfo& toggle) {
                                                   _LeftPanelToggles[function.roomName] = toggle._Toggle;
                                                   toggle._Toggle->SetGroup(function.group);
                                                   if (!function.group) // else another takes its place
                                                       WayBack::Current().Follow(*toggle._Toggle);
                                                   if (place.isTile) {
                                                       toggle.Object().SetName(data._FunctionID);
                                                       AppUIManager::ShowAsTile(toggle);
                                                   }
                                                   KeepPainted(toggle);
                                                   // Only AddSettings fills this in; for other toggles
                                                   // it is empty and has to be harmless to call.
                                                   function.onMade(*toggle._Toggle);
                                               });
}

void FunctionMenu::CreateButton(const FunctionData& data, const Function& function, const Place& place) {
    const FunctionData shown = data._FunctionID == "Exit" ? ForRoom(data) : data;
    AppUIManager::Instance()->CreateMenuButton(UIData()._MenuButtonTemplate, place.parent, shown._IconID,
                                               place.isTile ? "" : shown._Label, shown._FunctionStatus,
                                               function.onClicked, place.rect, [&](MenuButtonInfo& button) {
                                                   _LeftPanelButtons[function.roomName] = button._Button;
                                                   if (place.isTile) {
                                                       button.Object().SetName(data._FunctionID);
                                                       return AppUIManager::ShowAsTile(button);
                                                   }
                                                   KeepPainted(button);
                                                   // The labels differ only if ForRoom has changed the
                                                   // data.
                                                   if (shown._Label != data._Label)
                                                       NameAfterRoom(button, data);
                                               });
}

bool FunctionMenu::Switch(const std::string& name, bool status) const {
    // The entry can outlast its toggle, so the handle is tested as well.
    const Handle<Toggle>* toggle = _LeftPanelToggles.Find(name);
    if (!toggle || !*toggle)
        return false;
    (*toggle)->SetIsOn(status);
    return true;
}

void FunctionMenu::TriggerMenuToggleListener(const std::string& key, bool status) const {
    // The key is the id even where the room name differs: after AddSettings("Menu") it is
    // "Settings" here, but "Menu" for Switch. An unknown key does nothing.
    if (const auto function = _functions.find(key); function != _functions.end())
        function->second.onSwitched(status);
}

} // namespace Brantor
