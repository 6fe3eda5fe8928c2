#include "service/rooms/SharedRooms.h"

#include "engine/files/Cipher.h"

namespace Service {

namespace {

class Own final : public SharedRooms {
public:
    void Alter(const std::string& name, const Change& change, Done done) override {
        Room& room = _rooms[name];
        const Wire::Refusal refusal = room.Apply(change);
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
    Rooms _rooms;
    const std::string _name;
    const std::string _secret = Engine::RandomBytes(32);
};

} // namespace

std::unique_ptr<SharedRooms> OwnRooms() { return std::make_unique<Own>(); }

} // namespace Service
