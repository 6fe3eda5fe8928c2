/*
 * Reads the rooms of the last run, then writes changes to the database on its own thread. `Keep`
 * only puts a copy into `_changed` and wakes that thread, which takes all that has gathered at
 * once. Several changes of one room in the meantime thus become a single write of its latest
 * state.
 */
#include "service/rooms/KeptRooms.h"

#include "engine/Log.h"
#include "engine/files/Cipher.h"
#include "engine/files/Json.h"

#include <utility>
#include <variant>

namespace Service {

namespace {

constexpr const char* SecretsName = "rooms_secret";

/// Another version may have written it.
bool IsSound(const std::string& name, const Room& room) {
    const Wire::RoomInfo info = room.Info();
    return info.name == name && info.properties.contains(Wire::HostIdProperty) &&
           info.properties.contains(Wire::PasswordProperty) && !room.Members().empty();
}

} // namespace

KeptRooms::KeptRooms(Database& database) : _database(database) {
    Read();
    // `Read` has to come before this, since `_left` decides whether the old secret is still
    // needed.
    _secret = _left.empty() ? "" : _database.Fact(SecretsName).value_or("");
    if (_secret.empty()) {
        _secret = Engine::ToHex(Engine::RandomBytes(32));
        _database.SetFact(SecretsName, _secret);
    }
    _thread = std::jthread([this](const std::stop_token& end) { Work(end); });
}

void KeptRooms::Read() {
    for (const Database::Row& row : _database.Run("SELECT name, room FROM rooms")) {
        const std::string &name = std::get<std::string>(row[0]), &text = std::get<std::string>(row[1]);
        Engine::Result<Room> room = Engine::FromJson<Room>(text);
        if (!room || !IsSound(name, *room)) {
            Engine::Log::Warning("A room that an earlier server has left can't be read");
            // A room without members makes `Write` delete the row. The thread doesn't run yet, but
            // `Work` looks at `_changed` before it waits, so the early notice isn't missed.
            Keep(name, Room());
            continue;
        }
        for (const Room::Member& member : room->Members())
            room->Apply({.kind = Change::Kind::Lose, .player = member.player, .server = member.server});
        _left.emplace(name, std::move(*room));
    }
}

void KeptRooms::Keep(const std::string& name, const Room& room) {
    const std::lock_guard lock(_mutex);
    _changed.insert_or_assign(name, room);
    _news.notify_one();
}

void KeptRooms::Work(const std::stop_token& end) {
    std::unique_lock lock(_mutex);
    // Once a stop is requested, this still answers true while changes are pending, so they are
    // written before the thread ends.
    while (_news.wait(lock, end, [this] { return !_changed.empty(); })) {
        // Taken out under the lock but written without it, so that `Keep` doesn't wait for the
        // disk. A batch that fails is logged and not put back.
        const std::map<std::string, Room> changed = std::exchange(_changed, {});
        lock.unlock();
        try {
            Write(changed);
        } catch (...) {
            Engine::Log::Exception("Rooms can't be kept for the next start");
        }
        lock.lock();
    }
}

void KeptRooms::Write(const std::map<std::string, Room>& changed) {
    _database.Together([&] {
        for (const auto& [name, room] : changed) {
            if (room.Members().empty())
                _database.Run("DELETE FROM rooms WHERE name = ?", {name});
            else
                _database.Run("INSERT OR REPLACE INTO rooms VALUES (?, ?)", {name, Engine::ToJson(room)});
        }
    });
}

} // namespace Service
