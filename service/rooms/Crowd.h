#pragma once

#include "service/rooms/Rooms.h"

#include <map>
#include <string>

namespace Service {

/// Who is connected to the rooms. Nobody keeps others out with connections that he doesn't use.
class Crowd {
public:
    using Clock = Rooms::Clock;

    void Add(Client& client) { _guests[&client] = {.heard = Clock::now()}; }
    void Remove(Client& client) { _guests.erase(&client); }
    void Hear(Client& client) { _guests[&client].heard = Clock::now(); }
    /// To be called when the client has another owner. When that one has too many connections, the one that
    /// he has used least goes.
    void LimitThoseOf(const Owner& owner);
    /// The one in no room that was silent for longest goes. False when all are in rooms.
    bool MakeRoom();
    /// Ends those in no room for whom nobody seems to look at the list of rooms.
    void Update(Clock::time_point now);

    static constexpr std::size_t MostOfAccount = 100;  // a class may share one, and voices have their own
    static constexpr std::size_t MostOfAddress = 2000; // as a whole school may
    static constexpr std::chrono::minutes LongestWait{10};

private:
    struct Guest {
        Clock::time_point heard;
        bool hasEnded = false;
    };
    using Guests = std::map<Client*, Guest>;
    static void End(Guests::value_type& guest);

    Guests _guests;
};

} // namespace Service
