#pragma once

#include "service/rooms/SharedRooms.h"

#include <string>
#include <string_view>
#include <unordered_map>

namespace Service {

class Client;

/// Takes what players say to the others in their room, if the host lets them. Each has a connection for that
/// alone, so no voice waits for anything else.
class Voices {
public:
    explicit Voices(SharedRooms& shared) : _shared(shared) {}

    /// A player's, in place of the one before.
    void Add(Client& client);
    void Lose(const Client& client);
    void Take(Client& from, std::string_view message);
    void Deliver(const std::string& room, const Message& message) const;

private:
    SharedRooms& _shared;
    std::unordered_map<std::string, Client*> _clients; // by the player's id
};

} // namespace Service
