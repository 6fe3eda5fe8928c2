#pragma once

#include "engine/Event.h"
#include "engine/network/WebSocket.h"
#include "multiuser/wire/ActionFrame.h"
#include "multiuser/wire/RoomMessages.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

using Player = Wire::Player;
using RoomInfo = Wire::RoomInfo;

/// The way into a room and to the others there. This one never leads anywhere.
class RoomConnection {
public:
    virtual ~RoomConnection() = default;

    /// Keeps trying. Whoever loses the connection within a room comes back there by himself.
    virtual void Connect() {}
    virtual bool IsConnected() const { return false; }
    /// Somebody looks at the list of rooms in this frame. The service ends connections that nobody uses.
    virtual void Look() {}
    /// Back to the service for him, who needn't know.
    virtual bool IsWakingUp() const { return false; }
    /// All that there are, as long as one is in none.
    virtual std::vector<RoomInfo> Rooms() const { return {}; }
    /// What the others see of this player.
    virtual void Introduce(const std::string& name, const Wire::Properties& properties) {}

    // Lead to `OnJoined` or `OnRefused`.
    virtual void Create(const RoomInfo& room, const std::string& password) {
        OnRefused(Wire::Refusal::Unreachable);
    }
    virtual void Join(const std::string& room, const std::string& password) {
        OnRefused(Wire::Refusal::Unreachable);
    }

    virtual bool IsInRoom() const { return false; }
    /// The connection was lost, so nobody hears this player for now.
    virtual bool IsReturning() const { return false; }
    virtual RoomInfo Room() const { return {}; }
    /// Of this room, oneself among them, in order of entry.
    virtual std::vector<Player> Players() const { return {}; }
    /// One's own; the server has proved it.
    virtual std::string UserId() const { return {}; }
    /// Whether the service has chosen this player to speak for the room.
    virtual bool IsMasterClient() const { return false; }
    virtual void Leave() {}

    /// To one player, or to all others. `Wire::MasterClient` may stand in for the player's id. `number` is
    /// that of `Wire::ActionFrame`.
    void Send(int key, const NetValues& values, const Player* to, int number = 0);
    Engine::Event<const Wire::ActionFrame&> OnReceived;
    /// The last one of this player's that the service had taken before what it says next.
    Engine::Event<int> OnTaken;
    /// What had come to the room when this player entered or returned.
    virtual Wire::Passed Passed() const { return {}; }

    /// A way for voices alone, to and from this room; null when there is none. `hear` gets each message at
    /// once, on another thread.
    virtual std::unique_ptr<Engine::WebSocket> OpenVoice(std::function<void(std::string_view)> hear) {
        return nullptr;
    }

    /// A text of `Wire::ToChatText` to everybody, this player too. False while it can't be sent.
    virtual bool Say(const std::string& text) { return false; }
    Engine::Event<const Wire::Said&> OnSaid;

    Engine::Event<> OnConnected, OnRoomsChanged;
    Engine::Event<> OnJoined;
    Engine::Event<Wire::Refusal> OnRefused;
    Engine::Event<const Player&> OnPlayerEntered, OnPlayerLeft;
    Engine::Event<> OnPlayersChanged; // who they are, what they say of themselves, or `IsReturning`
    Engine::Event<> OnReturned;       // after the connection was lost: what the room shows has to come anew
    Engine::Event<> OnActionsLost;    // on the way to this player, who is still connected
    Engine::Event<Wire::Refusal> OnEnded; // it is lost for good, and why

protected:
    /// Takes a message of `Wire::ActionFrame` to the service.
    virtual void Carry(std::string message) {}
    /// One that has come from there.
    void Receive(std::string_view message);
};
