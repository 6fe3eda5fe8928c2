#pragma once

#include "service/KeptFiles.h"

#include <chrono>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <thread>

namespace Service {

/// Deletes copies that were sent for a room once it has ended, on a thread of its own; at the start also what
/// a service that was killed has left.
class RoomFiles {
public:
    using OpenRooms = std::function<std::set<std::string>()>;
    /// A room has ended when it wasn't among the open ones for so long: a server needs a while to hear of
    /// others' rooms.
    RoomFiles(KeptFiles files, OpenRooms openRooms, std::chrono::seconds patience);

private:
    using Clock = std::chrono::steady_clock;
    void Work(const std::stop_token& end);
    void DeleteOfEndedRooms();

    KeptFiles _files;
    OpenRooms _openRooms;
    std::chrono::seconds _patience;
    std::map<std::string, Clock::time_point> _missingSince;
    std::jthread _thread; // goes first
};

} // namespace Service
