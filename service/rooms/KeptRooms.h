#pragma once

#include "service/Database.h"
#include "service/rooms/Room.h"

#include <condition_variable>
#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <utility>

namespace Service {

/// What the next server needs so that lessons go on, whenever this one ends: the rooms, and the secret that
/// proves who their players are. A thread of its own writes them, since nobody in a room may wait for a disk.
class KeptRooms {
public:
    explicit KeptRooms(Database& database);

    /// As the server before has left them. Nobody is connected yet.
    std::map<std::string, Room> TakeRooms() { return std::exchange(_left, {}); }
    /// A new one when there are none: players of ended rooms aren't known for ever.
    const std::string& Secret() const { return _secret; }

    /// In place of what was kept of it. One without members has ended.
    void Keep(const std::string& name, const Room& room);

private:
    void Read();
    void Work(const std::stop_token& end);
    void Write(const std::map<std::string, Room>& changed);

    Database& _database;
    std::map<std::string, Room> _left;
    std::string _secret;

    std::mutex _mutex;
    std::condition_variable_any _news;
    std::map<std::string, Room> _changed; // and not written yet
    std::jthread _thread;                 // goes first
};

} // namespace Service
