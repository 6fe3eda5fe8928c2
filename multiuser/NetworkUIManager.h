#pragma once

#include "core/AppModule.h"
#include "engine/Event.h"
#include "engine/Routine.h"
#include "multiuser/bus/RoomState.h"

#include <string>

/// Leads from the room windows into rooms, also from the lobby, and tells what goes wrong there. One for the
/// whole run.
class NetworkUIManager : public Engine::Tracked {
public:
    static Engine::Handle<NetworkUIManager> Instance();
    NetworkUIManager();

    /// In the lobby they open the room's module, which then goes on with it. Into a room of another module
    /// than the present one the way leads through the lobby.
    void CreateRoom(const RoomData& info, const std::string& password);
    void JoinRoom(const RoomInfo& room, const std::string& password);
    Engine::Action<Brantor::AppModule> OpenModule; // from the lobby

    /// Enter or make the room that was chosen in the lobby, once its module has opened.
    Engine::Routine CheckForJoinLobbyRoom();
    Engine::Routine CheckForCreateLobbyRoom();

    void LeaveRoom();
    /// Closes all room windows, and forgets what was said there.
    void ResetNetworkUI() { OnReset(); }
    Engine::Event<> OnReset;
    /// Whoever asks next gets a new one.
    Engine::Routine DestroyFeature();

private:
    Engine::Routine JoinFromLobby(RoomInfo room, std::string password);
    void WatchHost();

    bool _isHostGone = false;
};
