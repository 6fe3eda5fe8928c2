#include "service/rooms/SharedRooms.h"

#include "engine/files/Cipher.h"
#include "service/rooms/KeptRooms.h"

#include <optional>

namespace Service {

namespace {

class Own final : public SharedRooms {
public:
    explicit Own(Database* database) {
        if (!database)
            return;
        _kept.emplace(*database);
        _rooms = _kept->TakeRooms();
        _secret = _kept->Secret();
    }

    void Alter(const std::string& name, const Change& change, Done done) override {
        Room& room = _rooms[name];
        const Wire::Refusal refusal = room.Apply(change);
        if (_kept && refusal == Wire::Refusal::None)
            _kept->Keep(name, room);
        if (room.Members().empty())
            _rooms.erase(name);
        if (refusal == Wire::Refusal::None)
            OnChanged(name);
        done(refusal);
    }
    void Tell(const std::string& room, Message message) override { OnTold(room, message); }
    const Rooms& All() const override { return _rooms; }
    const std::string& Secret() const override { return _secret; }
    const std::string& Name() const override { return _name; }

private:
    std::optional<KeptRooms> _kept;
    Rooms _rooms;
    const std::string _name;
    std::string _secret = Engine::RandomBytes(32);
};

} // namespace

std::unique_ptr<SharedRooms> OwnRooms(Database* database) { return std::make_unique<Own>(database); }

} // namespace Service
