#pragma once

#include "service/rooms/Room.h"

#include <functional>
#include <map>
#include <memory>
#include <string>

namespace Service {

/// Bytes that wait for many programs at once.
using Message = std::shared_ptr<const std::string>;

/// All rooms, and what is said in them, as every server of a service knows them. One thread uses it.
class SharedRooms {
public:
    virtual ~SharedRooms() = default;

    using Done = std::function<void(Wire::Refusal)>;
    /// `done` comes behind `OnChanged`, within this call or later.
    virtual void Alter(const std::string& room, const Change& change, Done done) = 0;
    /// To every server, in order, and behind all changes that were done before. An action's message, which
    /// names the sender, and the receiver by his id.
    virtual void Tell(const std::string& room, Message message) = 0;

    using Rooms = std::map<std::string, Room>;
    virtual const Rooms& All() const = 0;
    /// Known to the servers alone: it proves who a returning player is.
    virtual const std::string& Secret() const = 0;

    std::function<void(const std::string& room)> OnChanged; // or ended
    std::function<void(const std::string& room, const Message&)> OnTold;
};

/// Of a server that is the only one.
std::unique_ptr<SharedRooms> OwnRooms();

} // namespace Service
