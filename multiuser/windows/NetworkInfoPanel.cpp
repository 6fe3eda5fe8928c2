/*
 * Lists the users in the room and carries out what is switched in their rows. Entering, a change
 * of role and OnPlayersChanged lead to RefreshClients, which reads the connection anew and matches
 * the rows to it by user id. Clicks come back from the rows as events and go out as actions,
 * except for one's own microphone, which is switched directly. Between refreshes, MicSwitched
 * alone recolours a name.
 */
#include "multiuser/windows/NetworkInfoPanel.h"

#include "core/ModuleSwitch.h"
#include "multiuser/bus/NetworkManager.h"
#include "multiuser/bus/RoomActions.h"
#include "multiuser/bus/RoomProperties.h"
#include "multiuser/voice/VoiceChatManager.h"
#include "multiuser/windows/KeepRows.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/DialogueUIManager.h"

#include <algorithm>
#include <utility>

using namespace Engine;
using Brantor::AppModule;
using Brantor::ModuleSwitch;

namespace {

void AskToLeave() {
    // The click only opens the dialogue; its callback closes the module first and then leaves the
    // room.
    DialogueUIManager::Instance()->OpenYesNoDialogue("Exit to Lobby?", [] {
        ModuleSwitch::Current().Close(ModuleSwitch::Current()._AppModule);
        NetworkManager::Instance()->LeaveRoom();
    });
}

} // namespace

void NetworkInfoPanel::OnCreated() {
    InRoomPanel::OnCreated();
    if (_Leave)
        _Leave->OnClicked.Add(*this, AskToLeave);
    NetworkManager::Instance()->OnPlayersChanged.Add(*this, [this] { RefreshClients(); });
    FollowAction(*this, RoomActions::MicSwitched,
                 [this](const std::string& userId, bool micIsOn) { ChangeUserNameColor(userId, micIsOn); });
}

/// It tells that the room can't be reached.
bool NetworkInfoPanel::IsTitleNeeded() const {
    return NetworkManager::Instance()->Connection().IsReturning();
}

void NetworkInfoPanel::RefreshClients() {
    const Handle<NetworkManager> network = NetworkManager::Instance();
    const RoomInfo room = network->Connection().Room();
    const std::string host = RoomProperties::Of(room, RoomProperties::HostId),
                      self = network->Connection().UserId();
    // Sets the new state and keeps the former one, so that `hasReturned` holds for just one
    // refresh, the first after the connection is back. The rows then repeat a choice of rights
    // that the room doesn't have yet.
    const bool wasReturning = std::exchange(_isReturning, network->Connection().IsReturning());
    _NetworkInfoTitle->SetText(IsTitleNeeded() ? Languages::Translated("The room service can’t be reached.")
                                               : RoomProperties::Of(room, RoomProperties::Title));
    // The connection may have changed IsTitleNeeded, and with it the title and width of a
    // minimised window.
    ShowTitle();
    // Users who are still there keep their rows, and the rows of those who left are destroyed.
    // RowOf searches the former rows meanwhile, as KeepRows swaps the lists only after its loop.
    KeepRows(_rows, network->Connection().Players(), [&](const Player& player) -> ClientUI& {
        ClientUI& row = RowOf(player.userId);
        row.Show(player, {.isHost = player.userId == host,
                          .isOneself = player.userId == self,
                          .isShownToHost = network->Role() == Wire::Role::Host,
                          .canHaveRights = ModuleSwitch::Current()._AppModule != AppModule::Ultrasound,
                          .hasReturned = wasReturning && !_isReturning});
        return row;
    });
}

// Doesn't put a new row into `_rows`: KeepRows does that, and Show sets the id by which it is
// found next time. Called on its own, it would make another row at each call.
ClientUI& NetworkInfoPanel::RowOf(const std::string& userId) {
    const auto known = std::ranges::find_if(_rows, [&](const auto& row) { return row->UserID == userId; });
    if (known != _rows.end())
        return **known;
    ClientUI& row = *ClientTemplate.Instantiate<ClientUI>(Scene(), &*ClientList);
    // Added only when the row is made, so that a refresh doesn't make one click count twice.
    row.OnRightsSwitched.Add(*this, [](const std::string& id) {
        const Player player{.userId = id};
        SendActionTo(&player, RoomActions::SwitchRights);
    });
    row.OnVoiceSwitched.Add(*this, [this](const std::string& id, bool status) { SwitchMic(id, status); });
    return row;
}

void NetworkInfoPanel::SwitchMic(const std::string& userId, bool status) {
    using namespace RoomActions;
    const NetworkManager& network = *NetworkManager::Instance();
    const Player player{.userId = userId};
    if (userId != network.Connection().UserId())
        SendActionTo(&player, RoomActions::SwitchMic, status);
    else if (const auto voices = network.Object().Get<VoiceChatManager>())
        voices->ToggleMic(status);
    // Shared for one's own microphone as for another's. It tells what was asked for; the next
    // refresh colours the name by the user's `MicIsOn` property.
    ShareAction(MicSwitched, userId, status);
}

void NetworkInfoPanel::ChangeUserNameColor(const std::string& userId, bool micIsOn) {
    const auto row = std::ranges::find_if(_rows, [&](const auto& known) { return known->UserID == userId; });
    // An action may name a user without a row. It is passed over then, as Show colours a row when
    // it comes.
    if (row != _rows.end())
        (*row)->ShowVoice(micIsOn);
}
