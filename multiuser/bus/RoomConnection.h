#pragma once

#include "engine/Event.h"
#include "multiuser/wire/ActionFrame.h"

#include <map>
#include <string>
#include <string_view>
#include <vector>

/// Somebody in a room.
struct Player {
    std::string userId, name;
};

/// A room as the service lists it.
struct RoomInfo {
    std::string name;
    std::map<std::string, std::string> properties;
};

/// The way into a room and to the others there. This one never leads anywhere.
class RoomConnection {
public:
    virtual ~RoomConnection() = default;

    virtual void Connect() {}
    virtual bool IsInRoom() const { return false; }
    /// Of this room, oneself among them.
    virtual std::vector<Player> Players() const { return {}; }
    /// Whether the service has chosen this player to speak for the room.
    virtual bool IsMasterClient() const { return false; }
    virtual void Leave() {}

    /// To one player, or to all others. `Wire::MasterClient` may stand in for the player's id.
    void Send(int key, const NetValues& values, const Player* to);
    Engine::Event<int, const NetValues&> OnReceived;

protected:
    /// Takes a message of `Wire::ActionFrame` to the service.
    virtual void Carry(std::string message) {}
    /// One that has come from there.
    void Receive(std::string_view message);
};
