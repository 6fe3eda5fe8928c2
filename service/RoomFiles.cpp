/*
 * Looks about once a second which rooms have copies without being open, and deletes the copies
 * once a room has been missing long enough. Lost parts are cleared before the thread starts;
 * afterwards only that thread uses _missingSince, which therefore needs no lock.
 */
#include "service/RoomFiles.h"

#include "engine/Log.h"

#include <condition_variable>
#include <mutex>

namespace Service {

RoomFiles::RoomFiles(KeptFiles files, OpenRooms openRooms, std::chrono::seconds patience)
    : _files(std::move(files)), _openRooms(std::move(openRooms)), _patience(patience) {
    _files.DeleteLostParts();
    _thread = std::jthread([this](const std::stop_token& end) { Work(end); });
}

void RoomFiles::Work(const std::stop_token& end) {
    constexpr std::chrono::seconds BetweenLooks(1);
    std::mutex mutex;
    std::unique_lock lock(mutex);
    std::condition_variable_any pause;
    while (!end.stop_requested()) {
        try {
            DeleteOfEndedRooms();
        } catch (...) {
            Engine::Log::Exception("Copies for rooms that have ended can't be deleted");
        }
        // The mutex guards no data. It is there for this wait, which a request to stop cuts short.
        pause.wait_for(lock, end, BetweenLooks, [] { return false; });
    }
}

void RoomFiles::DeleteOfEndedRooms() {
    // Read before the open rooms: one that opens and gets copies in between would otherwise seem
    // to have ended.
    const std::set<std::string> rooms = _files.Rooms();
    if (rooms.empty())
        return _missingSince.clear();
    const std::set<std::string> open = _openRooms();
    // A room that is open again starts anew when it next goes missing.
    std::erase_if(_missingSince, [&](const auto& missing) {
        return open.contains(missing.first) || !rooms.contains(missing.first);
    });
    for (const std::string& room : rooms) {
        // try_emplace keeps the time of the first miss: with a patience of 300 seconds, a room
        // missed at second 10 loses its copies from second 310 on.
        if (!open.contains(room) &&
            Clock::now() - _missingSince.try_emplace(room, Clock::now()).first->second >= _patience)
            _files.DeleteCopiesFor(room);
    }
}

} // namespace Service
