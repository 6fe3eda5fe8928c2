/*
 * Carries a user's wish to create or join a room through the change of modules that it may need,
 * and reports refusals, losses and an absent host. In the lobby the room and its password are put
 * into the shared RoomState before the module is opened. The two Check routines then take them out
 * and hand them to NetworkManager. Joining from another module closes that one first and starts
 * again from the lobby.
 */
#include "multiuser/NetworkUIManager.h"

#include "core/ModuleSwitch.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "engine/Runtime.h"
#include "multiuser/bus/NetworkManager.h"
#include "multiuser/voice/VoiceChatManager.h"
#include "multiuser/windows/RoomModules.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/ToastMessageUIManager.h"

#include <utility>

using namespace Engine;
using Brantor::AppModule;
using Brantor::ModuleSwitch;
using Brantor::Scheduling::Coroutines::CoroutineInvoker;

namespace {

void Tell(const char* textId) {
    constexpr float Seconds = 4;
    ToastMessageUIManager::Instance()->ShowToastTranslatedMessage(textId, Seconds);
}

// The default answers every other refusal as a failed creation, so a new kind of refusal needs a
// case of its own unless that text suits it.
const char* ReasonOf(Wire::Refusal refusal) {
    switch (refusal) {
    case Wire::Refusal::OtherVersion:
        return "Rooms need the newest version of this program.";
    case Wire::Refusal::NoRoom:
        return "This room no longer exists.";
    case Wire::Refusal::Full:
        return "This room is full.";
    case Wire::Refusal::WrongPassword:
        return "This is not the room’s password.";
    case Wire::Refusal::Unreachable:
        return "The room service can’t be reached.";
    default:
        return "The room couldn’t be created. Try again.";
    }
}

// Unreachable means something else once one is inside: the service was there and has gone. All
// other reasons read the same before and after entering.
const char* ReasonOfLoss(Wire::Refusal refusal) {
    return refusal == Wire::Refusal::Unreachable ? "The connection to the room is lost." : ReasonOf(refusal);
}

// Opening and withdrawing the dialogue both go by this text, so they have to share it.
constexpr const char* HostIsGone = "Tutor Disconnected";

bool IsInLobby() { return ModuleSwitch::Current()._AppModule == AppModule::Lobby; }

} // namespace

Handle<NetworkUIManager> NetworkUIManager::Instance() {
    return Runtime::Current().Single<NetworkUIManager>();
}

NetworkUIManager::NetworkUIManager() {
    const Handle<NetworkManager> network = NetworkManager::Instance();
    network->OnRefused.Add(*this, [](Wire::Refusal refusal) { Tell(ReasonOf(refusal)); });
    network->OnRoomLost.Add(*this, [](Wire::Refusal refusal) {
        DialogueUIManager::Instance()->OpenOkDialogue(ReasonOfLoss(refusal));
    });
    // Only notes the state on entering, without a dialogue, so that WatchHost later reacts to
    // changes alone.
    network->_OnJoinedRoom.Add(
        *this, [this] { _isHostGone = NetworkManager::Instance()->HasHostLeft(); }); // whoever enters sees it
    network->OnPlayersChanged.Add(*this, [this] { WatchHost(); });
    if (const auto voices = network->Object().Get<VoiceChatManager>())
        voices->OnMicrophoneMissed.Add(*this, [] {
            Tell(VoiceDevice::IsMicrophoneForbidden() ? "The browser doesn’t allow the microphone."
                                                      : "No microphone was found.");
        });
}

void NetworkUIManager::WatchHost() {
    const bool isGone = NetworkManager::Instance()->HasHostLeft();
    // Stores the new state and compares the old one in one step. The player list may change many
    // times while the host is away, but only the first of these changes gets past here.
    if (std::exchange(_isHostGone, isGone) == isGone)
        return;
    if (isGone && !NetworkManager::Instance()->IsEntitled()) // others go on with what they do
        DialogueUIManager::Instance()->OpenOkDialogue(HostIsGone);
    else if (!isGone)
        DialogueUIManager::Instance()->Withdraw(HostIsGone);
}

void NetworkUIManager::CreateRoom(const RoomData& info, const std::string& password) {
    // Outside the lobby the room is made at once, in the module that is already open.
    if (!IsInLobby())
        return NetworkManager::Instance()->CreateRoom(info, password);
    // Both must be stored before OpenModule, since the opened module finds its room only through
    // this state.
    NetworkManager::State().CreateRoomFromLobby = info;
    NetworkManager::State().passwordFromLobby = password;
    OpenModule(ModuleNumbered(info.RoomModule)->module);
}

void NetworkUIManager::JoinRoom(const RoomInfo& room, const std::string& password) {
    const AppModule present = ModuleSwitch::Current()._AppModule;
    if (present == ModuleOf(room)->module)
        return NetworkManager::Instance()->JoinRoom(room, password);
    if (!IsInLobby()) {
        ModuleSwitch::Current().Close(present);
        // The rest has to wait until the present module has closed, so it is queued as a routine.
        return CoroutineInvoker::Instance()->EnlistSequenceFeature(JoinFromLobby(room, password));
    }
    NetworkManager::State().JoinRoomFromLobby = room;
    NetworkManager::State().passwordFromLobby = password;
    OpenModule(ModuleOf(room)->module);
}

// Takes copies, because the routine runs on after the caller's references may have ended. If the
// lobby hasn't been reached, the wish is dropped; otherwise JoinRoom now takes its path through
// the stored state.
Routine NetworkUIManager::JoinFromLobby(RoomInfo room, std::string password) {
    if (IsInLobby())
        JoinRoom(room, password);
    co_await NextFrame();
}

void NetworkUIManager::LeaveRoom() { NetworkManager::Instance()->LeaveRoom(); }

Routine NetworkUIManager::DestroyFeature() {
    // No member may be used after this line, as the object has been given up.
    Runtime::Current().Drop<NetworkUIManager>(); // with what it has bound
    co_await NextFrame();
}

Routine NetworkUIManager::CheckForJoinLobbyRoom() {
    co_await FrameEnd();
    RoomState& state = NetworkManager::State();
    // Exchanging empties the state, so each stored room is entered once and a later check finds
    // nothing. The password goes with it.
    if (const auto room = std::exchange(state.JoinRoomFromLobby, {}))
        NetworkManager::Instance()->JoinRoom(*room, std::exchange(state.passwordFromLobby, ""));
    co_await NextFrame();
}

Routine NetworkUIManager::CheckForCreateLobbyRoom() {
    co_await FrameEnd();
    RoomState& state = NetworkManager::State();
    if (const auto room = std::exchange(state.CreateRoomFromLobby, {}))
        NetworkManager::Instance()->CreateRoom(*room, std::exchange(state.passwordFromLobby, ""));
    co_await NextFrame();
}
