#include "service/rooms/Rooms.h"

#include "engine/files/Cipher.h"
#include "multiuser/wire/ActionFrame.h"

#include <algorithm>
#include <cstdint>
#include <type_traits>
#include <variant>
#include <vector>

namespace Service {

using Wire::Refusal;

namespace {

using namespace std::chrono_literals;

constexpr auto PlaceIsKept = 20s;
constexpr std::int32_t MostPlayers = 100;
// Everybody gets to see these, again and again.
constexpr std::size_t LongestText = 200, MostProperties = 12;

Message ToAll(const Wire::RoomMessage& message) {
    return std::make_shared<const std::string>(Wire::ToMessage(message));
}

std::string Shortened(const std::string& text) {
    std::size_t end = std::min(text.size(), LongestText);
    while (end > 0 && end < text.size() && (std::uint8_t(text[end]) & 0xC0) == 0x80) // within a character
        --end;
    return text.substr(0, end);
}

Wire::Properties Shortened(const Wire::Properties& properties) {
    Wire::Properties shortened;
    for (const auto& [name, value] : properties) {
        if (shortened.size() < MostProperties)
            shortened.emplace(Shortened(name), Shortened(value));
    }
    return shortened;
}

} // namespace

Rooms::Rooms(SharedRooms& shared) : _shared(shared) {
    shared.OnChanged = [this](const std::string& room) { Show(room); };
    shared.OnTold = [this](const std::string& room, const Message& message) { Deliver(room, message); };
}

void Rooms::Take(Client& from, std::string_view message) {
    const bool isKnown = !from._player.userId.empty();
    if (isKnown && Wire::IsAction(message))
        return Pass(from, message);
    const Engine::Result<Wire::RoomMessage> asked = Wire::ReadRoomMessage(message);
    if (!asked || isKnown == std::holds_alternative<Wire::Hello>(*asked))
        return from.End();
    std::visit([&](const auto& wish) { Answer(from, wish); }, *asked);
}

void Rooms::Answer(Client& from, const Wire::Hello& hello) {
    if (hello.version != Wire::Version) {
        from.Send(ToAll(Wire::Answer{Refusal::OtherVersion}));
        return from.Listen();
    }
    // Their digests are compared, so that the time it takes tells nothing about the proof.
    const bool isProved = Engine::Sha256(hello.proof) == Engine::Sha256(ProofOf(hello.userId));
    const std::string userId = isProved ? hello.userId : Engine::ToHex(Engine::RandomBytes(8));
    from._player.userId = userId;
    Client* const earlier = std::exchange(_clients[userId], &from);
    if (earlier) { // whose end hasn't been noticed yet
        const std::string room = std::exchange(earlier->_room, "");
        earlier->End();
        if (!room.empty())
            _shared.Alter(room, {.kind = Change::Kind::Lose, .player = from._player}, [](Refusal) {});
    }
    from.Send(ToAll(Wire::Welcome{userId, ProofOf(userId)}));
    from.Send(RoomList());
    from.Listen();
}

std::string Rooms::ProofOf(const std::string& userId) const {
    // Twice, since a digest can be continued without knowing what it began with.
    return Engine::ToHex(Engine::Sha256(_shared.Secret() + Engine::Sha256(_shared.Secret() + userId)));
}

void Rooms::Answer(Client& from, const Wire::AboutMe& about) {
    from._player.name = Shortened(about.name);
    from._player.properties = Shortened(about.properties);
    if (from._room.empty())
        return from.Listen();
    _shared.Alter(from._room, {.kind = Change::Kind::Describe, .player = from._player},
                  [client = from.shared_from_this()](Refusal) { client->Listen(); });
}

void Rooms::Answer(Client& from, const Wire::CreateRoom& wish) {
    Change change{
        .kind = Change::Kind::Create, .player = from._player, .password = Wire::DigestOf(wish.password)};
    change.room = {.name = Shortened(wish.room.name),
                   .properties = Shortened(wish.room.properties),
                   .mostPlayers = std::clamp(wish.room.mostPlayers, 1, MostPlayers)};
    if (change.room.name.empty())
        return from.End();
    Enter(from, change.room.name, change);
}

void Rooms::Answer(Client& from, const Wire::JoinRoom& wish) {
    Enter(from, wish.room,
          {.kind = Change::Kind::Join, .player = from._player, .password = Wire::DigestOf(wish.password)});
}

void Rooms::Answer(Client& from, const Wire::LeaveRoom&) {
    Leave(from, [this, client = from.shared_from_this()] {
        client->Send(ToAll(Wire::Answer{}));
        client->Send(RoomList());
        client->Listen();
    });
}

/// Out of the present room, if any, into another one.
void Rooms::Enter(Client& client, const std::string& room, const Change& change) {
    const auto answer = [this, room, self = client.shared_from_this()](Refusal refusal) {
        self->Send(ToAll(Wire::Answer{refusal}));
        if (refusal == Refusal::None) {
            self->_room = room;
            self->Send(ToAll(_shared.All().at(room).Present()));
        } else {
            self->Send(RoomList());
        }
        self->Listen();
    };
    Leave(client, [this, room, change, answer] { _shared.Alter(room, change, answer); });
}

void Rooms::Leave(Client& client, const std::function<void()>& then) {
    const std::string room = std::exchange(client._room, "");
    if (room.empty())
        return then();
    _shared.Alter(room, {.kind = Change::Kind::Leave, .player = client._player}, [then](Refusal) { then(); });
}

void Rooms::Pass(Client& from, std::string_view message) {
    Engine::Result<Wire::Envelope> envelope = Wire::ReadEnvelope(message);
    if (!envelope)
        return from.End();
    const auto room = _shared.All().find(from._room);
    const Room::Member* sender =
        room == _shared.All().end() ? nullptr : room->second.Find(from._player.userId);
    if (!sender) // he has just left
        return from.Listen();

    const std::string master = room->second.MasterClient();
    const bool isToMaster = envelope->to == Wire::MasterClient || envelope->to == master;
    if (!Wire::MaySend(room->second.RoleOf(*sender), envelope->key,
                       isToMaster ? Wire::MasterClient : envelope->to))
        return from.Listen();
    const bool isAboutRights = envelope->key / Wire::KeysPerReceiver == Wire::SetClientFunctions;
    const Room::Member* receiver = room->second.Find(isToMaster ? master : envelope->to);
    if (isAboutRights && !receiver) // each has rights of his own
        return from.Listen();

    if (isToMaster)
        envelope->to = master;
    envelope->sender = from._player.userId;
    const auto passed = std::make_shared<const std::string>(Wire::Sealed(*envelope));
    if (!isAboutRights) {
        _shared.Tell(from._room, passed);
        return from.Listen();
    }
    // The action says that they change. They do before he hears of it, or his first action would be refused.
    Wire::Player player = receiver->player;
    player.mayAct = !player.mayAct;
    _shared.Alter(from._room, {.kind = Change::Kind::Allow, .player = player},
                  [this, room = from._room, passed, client = from.shared_from_this()](Refusal) {
                      _shared.Tell(room, passed);
                      client->Listen();
                  });
}

void Rooms::Lose(Client& client) {
    const auto known = _clients.find(client._player.userId);
    if (known == _clients.end() || known->second != &client)
        return;
    _clients.erase(known);
    if (const std::string room = std::exchange(client._room, ""); !room.empty())
        _shared.Alter(room, {.kind = Change::Kind::Lose, .player = client._player}, [](Refusal) {});
}

void Rooms::Update(Clock::time_point now) {
    decltype(_lostSince) lost;
    std::vector<std::pair<std::string, Wire::Player>> over;
    for (const auto& [name, room] : _shared.All()) {
        for (const Room::Member& member : room.Members()) {
            if (!member.isLost)
                continue;
            const std::pair place(name, member.player.userId);
            const auto known = _lostSince.find(place);
            const Clock::time_point since = known == _lostSince.end() ? now : known->second;
            lost.emplace(place, since);
            if (now - since >= PlaceIsKept)
                over.emplace_back(name, member.player);
        }
    }
    _lostSince = std::move(lost);
    for (const auto& [name, player] : over)
        _shared.Alter(name, {.kind = Change::Kind::Leave, .player = player}, [](Refusal) {});

    if (!std::exchange(_listHasChanged, false))
        return;
    const Message list = RoomList();
    for (const auto& [userId, client] : _clients) {
        if (client->_room.empty())
            client->Send(list);
    }
}

void Rooms::Show(const std::string& room) {
    _listHasChanged = true;
    const auto found = _shared.All().find(room);
    if (found == _shared.All().end())
        return;
    const Message present = ToAll(found->second.Present());
    for (const Room::Member& member : found->second.Members()) {
        if (Client* client = FindClient(member.player.userId, room))
            client->Send(present);
    }
}

void Rooms::Deliver(const std::string& room, const Message& message) const {
    const auto found = _shared.All().find(room);
    const Engine::Result<Wire::Envelope> envelope = Wire::ReadEnvelope(*message);
    if (found == _shared.All().end() || !envelope)
        return;
    for (const Room::Member& member : found->second.Members()) {
        const std::string& userId = member.player.userId;
        const bool isMeant = envelope->to.empty() ? userId != envelope->sender : userId == envelope->to;
        if (Client* client = isMeant ? FindClient(userId, room) : nullptr)
            client->Send(message);
    }
}

Message Rooms::RoomList() const {
    Wire::RoomList list;
    for (const auto& [name, room] : _shared.All()) {
        if (Wire::RoomInfo info = room.Info(); info.players > 0)
            list.rooms.push_back(std::move(info));
    }
    return ToAll(list);
}

Client* Rooms::FindClient(const std::string& userId, const std::string& room) const {
    const auto found = _clients.find(userId);
    return found != _clients.end() && found->second->_room == room ? found->second : nullptr;
}

} // namespace Service
