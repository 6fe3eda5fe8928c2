#pragma once

#include "service/rooms/Rooms.h"

#include <map>
#include <string>

namespace Service {

/// Who is connected to the rooms. Nobody keeps others out with connections.
class Crowd {
public:
    using Clock = Rooms::Clock;

    /// From an address; whose it is may become known later.
    void Add(Client& client, const std::string& address) {
        _guests[&client] = {.address = address, .heard = Clock::now()};
    }
    void Remove(Client& client) { _guests.erase(&client); }
    void Hear(Client& client) { _guests[&client].heard = Clock::now(); }
    /// For one more from there, when there is no room for it. False when nobody has to give way.
    bool MakeRoom(const std::string& address);
    /// Ends those in no room for whom nobody seems to look at the list of rooms.
    void Update(Clock::time_point now);

    static constexpr std::chrono::minutes LongestWait{10};

private:
    struct Guest {
        std::string address;
        Clock::time_point heard;
        bool hasEnded = false;
    };
    using Guests = std::map<Client*, Guest>;
    static void End(Guests::value_type& guest);

    Guests _guests;
};

} // namespace Service
