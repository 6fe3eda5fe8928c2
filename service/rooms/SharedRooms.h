#pragma once

#include "engine/Result.h"
#include "service/rooms/Room.h"

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace Service {

class Database;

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
    /// names the sender, and the receiver by his id; or what somebody says to everybody in the room, be it
    /// typed or a `Wire::VoiceFrame`.
    virtual void Tell(const std::string& room, Message message) = 0;

    using Rooms = std::map<std::string, Room>;
    virtual const Rooms& All() const = 0;
    /// Known to the servers alone: it proves who a returning player is.
    virtual const std::string& Secret() const = 0;
    /// Of this server: another one after each start.
    virtual const std::string& Name() const = 0;
    /// Where else programs find these rooms.
    virtual std::vector<std::string> OtherServers() const { return {}; }

    /// A few times a second, and soon after `wake`, which is called on another thread.
    virtual void Update() {}
    virtual void OnNews(std::function<void()> wake) {}

    std::function<void(const std::string& room)> OnChanged; // or ended
    std::function<void(const std::string& room, const Message&)> OnTold;
    std::function<void()> OnMissed; // actions of other servers are lost for good
    /// Servers have told actions there in different orders.
    std::function<void(const std::string& room)> OnCrossed;
};

/// Of a server that is the only one. With a database, it goes on with the rooms of the one before.
std::unique_ptr<SharedRooms> OwnRooms(Database* database = nullptr);
/// Of one among several, which find each other by a nats-server: "nats://user:password@host:4222", or more
/// than one with commas between them. `address` is where programs find this server. Takes a second.
Engine::Result<std::unique_ptr<SharedRooms>> RoomsOverNats(const std::string& nats, std::string address);

} // namespace Service
