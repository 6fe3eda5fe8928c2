#include "service/rooms/Voices.h"

#include "multiuser/wire/VoiceFrame.h"
#include "service/rooms/Rooms.h"

#include <utility>

namespace Service {

void Voices::Add(Client& client) {
    if (Client* const earlier = std::exchange(_clients[client._player.userId], &client))
        earlier->End();
}

void Voices::Lose(const Client& client) {
    const auto known = _clients.find(client._player.userId);
    if (known != _clients.end() && known->second == &client)
        _clients.erase(known);
}

void Voices::Take(Client& from, std::string_view message) {
    Engine::Result<Wire::VoiceFrame> frame = Wire::ReadVoiceFrame(message);
    if (!frame)
        return from.End();
    const auto room = _shared.All().find(from._room);
    const Room::Member* speaker =
        room == _shared.All().end() ? nullptr : room->second.Find(from._player.userId);
    if (speaker && room->second.MayTalk(*speaker)) {
        frame->userId = from._player.userId;
        _shared.Tell(from._room, std::make_shared<const std::string>(Wire::ToMessage(*frame)));
    }
    from.Listen();
}

void Voices::Deliver(const std::string& room, const Message& message) const {
    const auto found = _shared.All().find(room);
    const Engine::Result<Wire::VoiceFrame> frame = Wire::ReadVoiceFrame(*message);
    if (found == _shared.All().end() || !frame)
        return;
    for (const Room::Member& member : found->second.Members()) {
        const auto listener = _clients.find(member.player.userId);
        if (listener != _clients.end() && listener->second->_room == room &&
            member.player.userId != frame->userId)
            listener->second->SendInTime(message);
    }
}

} // namespace Service
