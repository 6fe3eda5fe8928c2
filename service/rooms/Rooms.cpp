/*
 * Decides what clients may do in the rooms and who hears of it. A message comes in through Take,
 * which picks Pass or an Answer; these have to end in Listen or End, or the client would not be
 * read again. Changes and messages go to the shared rooms and come back through Show and Deliver,
 * which serve the clients connected here. As an outcome may come later, the rest of a wish stands
 * in a callback that holds the client. Update does what depends on time: it gives up places, shows
 * rooms that had to wait and sends out the list.
 */
#include "service/rooms/Rooms.h"

#include "engine/Text.h"
#include "engine/files/Cipher.h"
#include "multiuser/wire/ActionFrame.h"
#include "multiuser/wire/ChatText.h"
#include "multiuser/wire/VoiceFrame.h"

#include <algorithm>
#include <cstdint>
#include <type_traits>
#include <variant>
#include <vector>

namespace Service {

using Wire::Refusal;

namespace {

using namespace std::chrono_literals;

constexpr auto LongestEntry = 10s; // until an answer has come from another server
constexpr std::int32_t MostPlayers = 100;
constexpr std::size_t MostRooms = 1000;
constexpr std::size_t BytesAMillisecond = 20'000; // to all who see the list of rooms, or one room
constexpr auto LongestBurst = 1s;                 // of changes that a room shows at once

// How long what programs say counts.
constexpr auto TimeOfAction = 3ms;
// With TimeOfAction that makes 43 ms, so about 23 small ones a second can go on for long.
constexpr auto TimeOfPoses = 40ms;   // a headset tells them up to eight times a second
constexpr auto TimeOfWish = 200ms;   // whose answer is long, or that everybody there hears of
constexpr auto TimeOfLine = 500ms;   // that everybody has to read
// As much as a client can have in hand, so a second such wish soon after has to wait about five
// seconds.
constexpr auto TimeOfWorkspace = 5s; // which the host's program has to make for somebody

// Everybody gets to see these, again and again.
constexpr std::size_t LongestText = 200, MostProperties = 12;

// Written once; all who get it share the same bytes.
Message ToAll(const Wire::RoomMessage& message) {
    return std::make_shared<const std::string>(Wire::ToMessage(message));
}

/// Short, and one line.
std::string Plain(std::string_view text, std::size_t longest = LongestText) {
    std::string plain(Engine::Shortened(text, longest));
    // Without the cast, the bytes of letters beyond ASCII would be negative where char is signed,
    // and would turn into spaces.
    std::ranges::replace_if(plain, [](char byte) { return std::uint8_t(byte) < ' '; }, ' ');
    return plain;
}

Wire::Properties Plain(const Wire::Properties& properties) {
    Wire::Properties shortened;
    for (const auto& [name, value] : properties) {
        // Names that become the same when shortened count once, with the value of the first.
        if (shortened.size() < MostProperties)
            shortened.emplace(Plain(name), Plain(value));
    }
    return shortened;
}

// False also when the action can't be read, lacks the flag or has something other than a bool
// there.
bool IsSet(std::string_view flag, std::string_view action) {
    const Engine::Result<Wire::ActionFrame> read = Wire::FromMessage(action);
    const auto found = read ? read->values.find(flag) : NetValues::const_iterator();
    const bool* const isOn = read && found != read->values.end() ? found->second.As<bool>() : nullptr;
    return isOn && *isOn;
}

std::size_t LargestOf(std::int32_t key) {
    if (Wire::IsAvatar(key))
        return Wire::LargestAvatarFrame;
    return Wire::IsAboutSender(key) ? Wire::LargestFreeFrame : Wire::LargestFrame;
}

/// Of an action that needs no rights, beyond that of others.
std::chrono::milliseconds TimeOf(std::int32_t key, Wire::Role role, std::string_view message) {
    if (Wire::IsAvatar(key))
        return key / Wire::KeysPerReceiver == Wire::SetSyncAvatarPart ? TimeOfPoses : TimeOfWish;
    const bool isInLesson = role != Wire::Role::Member; // who acts beside others may often have to ask
    return Wire::IsAboutSender(key) && !isInLesson && IsSet("WorkspaceMissed", message) ? TimeOfWorkspace
                                                                                        : 0ms;
}

// Counts 20 bytes a microsecond: 10000 bytes for 400 clients are 4000000 bytes, which take 200 ms.
// It multiplies first, since the division drops the remainder.
std::chrono::microseconds TimeToSend(std::size_t bytes) {
    return std::chrono::microseconds(1000 * bytes / BytesAMillisecond);
}

/// Who says this in the room, if he has no rights there; empty for all others. `envelope` is an action's.
std::string MemberWithoutRights(const Room& room, const std::string& message,
                                const Wire::Envelope& envelope) {
    std::string sender;
    if (Wire::IsAction(message)) {
        if (!Wire::IsAboutSender(envelope.key))
            return ""; // he had rights a moment ago
        sender = envelope.sender;
    } else if (const Engine::Result<Wire::RoomMessage> read = Wire::ReadRoomMessage(message)) {
        if (const auto* said = std::get_if<Wire::Said>(&*read))
            sender = said->userId;
    }
    // Who has left meanwhile counts as one without rights.
    const Room::Member* const member = room.Find(sender);
    return member && room.RoleOf(*member) != Wire::Role::Member ? "" : sender;
}

/// While he is away, others who may act tell each newcomer what the room shows.
bool SpeaksForHost(const Room& room, Wire::Role role, std::string_view to) {
    const Room::Member* const host = room.Find(room.HostId());
    // An empty `to` means everybody, and for that he has to rely on his own rights.
    return role == Wire::Role::MemberWithRights && !to.empty() && (!host || host->isLost);
}

bool IsGreeting(const Wire::RoomMessage& message) {
    return std::holds_alternative<Wire::Hello>(message) || std::holds_alternative<Wire::HelloVoice>(message);
}

} // namespace

Rooms::Rooms(SharedRooms& shared) : _shared(shared) {
    shared.OnChanged = [this](const std::string& room) { Show(room); };
    shared.OnTold = [this](const std::string& room, const Message& message) { Deliver(room, message); };
    shared.OnMissed = [this] {
        // The numbers kept here may have gaps from now on, so whoever enters later gets them with
        // `isWhole` false.
        for (auto& [room, passed] : _passed)
            passed.isWhole = false;
        for (const auto& [userId, client] : _clients) {
            if (!client->_room.empty())
                client->Send(ToAll(Wire::Incomplete{}));
        }
    };
    shared.OnCrossed = [this](const std::string& room) { // the host shows all what counts
        // Null when the host isn't connected here or is in another room; then there is nobody to
        // ask.
        if (Client* const host = FindClient(_shared.All().at(room).HostId(), room))
            host->Send(ToAll(Wire::Incomplete{}));
    };
}

void Rooms::Take(Client& from, std::string_view message) {
    const bool isKnown = !from._player.userId.empty();
    // After HelloVoice a connection carries voice alone. An action is passed on only for somebody
    // who has greeted.
    if (from._isVoice || (isKnown && Wire::IsAction(message))) {
        from.TakeTime(TimeOfAction);
        return from._isVoice ? _voices.Take(from, message) : Pass(from, message);
    }
    if (message.size() > Wire::LargestFreeFrame)
        return from.End();
    const Engine::Result<Wire::RoomMessage> asked = Wire::ReadRoomMessage(message);
    // The first message has to be a greeting, and no later one may be. So this ends an unknown
    // client without a greeting and a known one with it.
    if (!asked || isKnown == IsGreeting(*asked))
        return from.End();
    // Before the answer, since the Listen at its end looks at the time taken.
    from.TakeTime(std::holds_alternative<Wire::Say>(*asked) ? TimeOfLine : TimeOfWish);
    std::visit([&](const auto& wish) { Answer(from, wish); }, *asked);
}

void Rooms::Answer(Client& from, const Wire::Hello& hello) {
    // He stays unknown here, so he may greet again.
    if (hello.version != Wire::Version) {
        from.Send(ToAll(Wire::Answer{Refusal::OtherVersion}));
        return from.Listen();
    }
    // A proved id is kept, and with it his place in a room. Anybody else gets a new one, of 16 hex
    // digits.
    const std::string userId =
        IsProved(hello.userId, hello.proof) ? hello.userId : Engine::ToHex(Engine::RandomBytes(8));
    from._player.userId = userId;
    Client* const earlier = std::exchange(_clients[userId], &from);
    if (earlier) { // whose end hasn't been noticed yet
        // The newer connection has the entry already, so the Lose that follows the earlier one's
        // end does nothing. Therefore the loss is told to the room here. His place is kept for
        // when he joins again.
        const std::string room = std::exchange(earlier->_room, "");
        earlier->End();
        if (!room.empty())
            _shared.Alter(room, {.kind = Change::Kind::Lose, .player = from._player}, [](Refusal) {});
    }
    from.Send(ToAll(Wire::Welcome{userId, ProofOf(userId)}));
    if (const std::vector<std::string> others = _shared.OtherServers(); !others.empty())
        from.Send(ToAll(Wire::OtherServers{others}));
    from.Send(RoomList());
    from.Listen();
}

// Somebody's second connection, for his voice. It isn't entered in `_clients`, so it doesn't push
// out the first one.
void Rooms::Answer(Client& from, const Wire::HelloVoice& hello) {
    if (!IsProved(hello.userId, hello.proof))
        return from.End();
    from._player.userId = hello.userId;
    from._room = hello.room;
    from._isVoice = true;
    _voices.Add(from);
    from.Listen();
}

bool Rooms::IsProved(const std::string& userId, const std::string& proof) const {
    // Their digests are compared, so that the time it takes tells nothing about the proof.
    return Engine::Sha256(proof) == Engine::Sha256(ProofOf(userId));
}

std::string Rooms::ProofOf(const std::string& userId) const {
    // Twice, since a digest can be continued without knowing what it began with.
    return Engine::ToHex(Engine::Sha256(_shared.Secret() + Engine::Sha256(_shared.Secret() + userId)));
}

void Rooms::SetOwner(Client& client, const Owner& owner) {
    client._owner = owner;
    Claim(client);
}

const Room::Member* Rooms::MemberOf(const Client& client) const {
    const auto room = _shared.All().find(client._room);
    return room == _shared.All().end() ? nullptr : room->second.Find(client._player.userId);
}

/// His place and his room, where they are still somebody else's.
void Rooms::Claim(Client& client) {
    // The `_player` of a voice connection has nothing but an id, so describing it would wipe out
    // name and properties. When the owner is right already nothing is sent, as the whole room
    // would be shown again.
    const Room::Member* const member = client._isVoice ? nullptr : MemberOf(client);
    if (!member || member->owner == client._owner)
        return;
    _shared.Alter(client._room,
                  {.kind = Change::Kind::Describe, .player = client._player, .owner = client._owner},
                  [](Refusal) {});
}

void Rooms::Answer(Client& from, const Wire::AboutMe& about) {
    from._player.name = Plain(about.name);
    from._player.properties = Plain(about.properties);
    // Outside a room it is only remembered, and goes along with the next wish to create or join
    // one.
    if (from._room.empty())
        return from.Listen();
    // The pointer holds the client until the outcome is known, even if his connection ends before.
    _shared.Alter(from._room, {.kind = Change::Kind::Describe, .player = from._player, .owner = from._owner},
                  [client = from.shared_from_this()](Refusal) { client->Listen(); });
}

void Rooms::Answer(Client& from, const Wire::CreateRoom& wish) {
    Change change{.kind = Change::Kind::Create,
                  .player = from._player,
                  .password = Wire::DigestOf(wish.password),
                  .owner = from._owner};
    // A wish for 0 players becomes 1, and one for 500 becomes 100.
    change.room = {.name = Plain(wish.room.name),
                   .properties = Plain(wish.room.properties),
                   .mostPlayers = std::clamp(wish.room.mostPlayers, 1, MostPlayers)};
    // An empty name stands for being in no room, so no room may have it.
    if (change.room.name.empty())
        return from.End();
    Enter(from, change.room.name, change);
}

void Rooms::Answer(Client& from, const Wire::JoinRoom& wish) {
    // Shortened in the same way as at its creation, or a long name wouldn't find its room.
    Enter(from, Plain(wish.room),
          {.kind = Change::Kind::Join,
           .player = from._player,
           .password = Wire::DigestOf(wish.password),
           .owner = from._owner},
          wish.heard);
}

void Rooms::Answer(Client& from, const Wire::LeaveRoom&) {
    // The list is made after he has left, so it doesn't count him any more.
    Leave(from, [this, client = from.shared_from_this()] {
        client->Send(ToAll(Wire::Answer{}));
        client->Send(RoomList());
        client->Listen();
    });
}

void Rooms::Answer(Client& from, const Wire::Say& line) {
    // The room's name for him goes before his own, since it may have a number: `Ann 2` and not
    // `Ann`.
    const Room::Member* const member = MemberOf(from);
    const Wire::Player& player = member ? member->player : from._player;
    const Wire::Said said{player.userId, player.name, Plain(line.text, Wire::LongestChatText)};
    if (!from._room.empty())
        _shared.Tell(from._room, ToAll(said));
    from.Listen();
}

/// Out of the present room, if any, into another one.
void Rooms::Enter(Client& client, const std::string& room, const Change& change, std::int32_t heard) {
    const auto answer = [this, room, heard, self = client.shared_from_this()](Refusal refusal) {
        self->Send(ToAll(Wire::Answer{refusal}));
        if (refusal == Refusal::None) {
            const Room& entered = _shared.All().at(room);
            // Not set before, since Show ends a client whose room doesn't have him as a member.
            // What was shown in between has passed him by, so he gets it all here.
            self->_room = room;
            FollowRights(*self, entered);
            const Wire::Passed& passed = _passed[room];
            // How far his own actions had come when he was here before. Both are equal, so
            // TellTaken has nothing to say until he acts.
            self->_taken = self->_toldTaken = passed.Of(self->_player.userId);
            self->Send(ToAll(passed));
            self->Send(ToAll(entered.Present()));
            const std::deque<Wire::Said>& lines = _said[room];
            // With 12 as the last line, `heard` 10 brings him 11 and 12. A `heard` of 40 was
            // counted elsewhere and says nothing about these, so he gets all that are kept.
            const bool isOfOtherServer = !lines.empty() && heard > lines.back().number; // the one before
            for (const Wire::Said& said : lines) { // who comes late reads what was said before
                if (isOfOtherServer || said.number > heard)
                    self->Send(ToAll(said));
            }
            // His account may have become known while the answer was on its way, and the change
            // still had the owner from before.
            Claim(*self);
        } else {
            self->Send(RoomList());
        }
        self->Listen();
    };
    Leave(client, [this, room, change, answer] {
        // Asked after he has left, since that may have closed a room, even this very one.
        const bool isOneMore = change.kind == Change::Kind::Create && !_shared.All().contains(room);
        if (isOneMore && _shared.All().size() >= MostRooms && !MakeRoomFor(change.owner))
            return answer(Refusal::NameTaken); // no name is free any more
        _shared.Alter(room, change, [this, room, isOneMore, answer](Refusal refusal) {
            // A room that begins here has passed on nothing yet, so its numbers have no gap. It is
            // set before the answer, which sends them.
            if (isOneMore && refusal == Refusal::None)
                _passed[room].isWhole = true;
            answer(refusal);
        });
    });
}

/// Those that wait for their people to return don't stand in the way of others.
bool Rooms::MakeRoomFor(const Owner& newcomer) {
    constexpr std::size_t Little = 5; // a teacher may have several classes, in groups
    std::map<std::string_view, Clock::time_point> deserted;
    for (const auto& [place, time] : _goneSince) {
        // A room may have several people gone; the earliest of them gives its time.
        Clock::time_point& since = deserted.try_emplace(place.first, time).first->second;
        since = std::min(since, time);
    }
    std::vector<Use> rooms;
    std::vector<std::string> names;
    for (const auto& [name, room] : _shared.All()) {
        // Somebody is present, or Update hasn't noted the loss of the last one yet, so there is no
        // time to go by.
        const bool isNeeded = !room.MasterClient().empty() || !deserted.contains(name);
        // A needed room is dated by its last action, or by its opening, and a deserted one by when
        // its people went. `rooms` and `names` have the same index, by which the chosen one is
        // found again.
        rooms.push_back({.account = room.MadeBy().account,
                         .address = room.MadeBy().address,
                         .isNeeded = isNeeded,
                         .since = isNeeded ? _heard[name] : deserted[name]});
        names.push_back(name);
    }
    const std::optional<std::size_t> first =
        WhoGivesWay(rooms, {.account = newcomer.account, .address = newcomer.address}, Little);
    if (!first)
        return false;
    // Apply obeys an End from the host alone, so it is sent in his name, even when he has gone.
    const Wire::Player host{.userId = _shared.All().at(names[*first]).HostId()};
    _shared.Alter(names[*first], {.kind = Change::Kind::End, .player = host}, [](Refusal) {});
    return true;
}

void Rooms::Leave(Client& client, const std::function<void()>& then) {
    // Forgotten before the change, or Show would find him in a room that doesn't have him and end
    // his connection.
    const std::string room = std::exchange(client._room, "");
    if (room.empty())
        return then();
    // Sets apart what still waits from this room; SendLatest makes its key with it.
    ++client._roomsLeft;
    _shared.Alter(room, {.kind = Change::Kind::Leave, .player = client._player}, [then](Refusal) { then(); });
}

void Rooms::Pass(Client& from, std::string_view message) {
    Engine::Result<Wire::Envelope> envelope = Wire::ReadEnvelope(message);
    if (!envelope || message.size() > LargestOf(envelope->key))
        return from.End();
    // Noted also for what is turned away below, since it has been dealt with all the same.
    if (envelope->number > 0)
        from._taken = envelope->number;
    const auto room = _shared.All().find(from._room);
    const Room::Member* sender =
        room == _shared.All().end() ? nullptr : room->second.Find(from._player.userId);
    if (!sender) // he has just left
        return from.Listen();

    // Asked with his own id: when he himself would speak for the room, it names another one with
    // rights, if there is one.
    const std::string master = room->second.MasterClient(sender->player.userId);
    const bool isToMaster = envelope->to == Wire::MasterClient || envelope->to == master;
    // To whoever has just asked him, he may speak like one with rights. All that follows goes by
    // this role and not by the one he has in the room.
    const bool isAnswer = IsAnswer(from, isToMaster ? master : envelope->to);
    const Wire::Role role = isAnswer ? Wire::Role::MemberWithRights : room->second.RoleOf(*sender);
    const bool tellsRoom = isAnswer || SpeaksForHost(room->second, role, envelope->to);
    if (!Wire::MaySend(role, envelope->key, isToMaster ? Wire::MasterClient : envelope->to) &&
        !(tellsRoom && Wire::IsScan(envelope->key))) {
        // His program may have gone ahead with rights that it thought it had, so it gets the
        // present state to put that right. As the flag is cleared, further actions that were
        // already on their way don't bring it again.
        if (envelope->number > 0 && std::exchange(from._hadRights, false)) { // they have ended meanwhile
            from.Send(ToAll(_passed[from._room]));
            from.Send(ToAll(room->second.Present()));
        }
        return from.Listen();
    }
    from.TakeTime(TimeOf(envelope->key, role, message));
    const int action = envelope->key / Wire::KeysPerReceiver;
    // With this flag it is for the host, for one who speaks in his absence and for one who
    // answers. From others it is passed over without a word.
    if (action == Wire::SetLoadDicomPreset && role != Wire::Role::Host && !tellsRoom &&
        IsSet(Wire::RestoreFlag, message))
        return from.Listen();
    const bool isAboutRights = action == Wire::SetClientFunctions || action == Wire::SetClientMic;
    const Room::Member* receiver = room->second.Find(isToMaster ? master : envelope->to);
    if (isAboutRights && !receiver) // each has rights of his own
        return from.Listen();

    if (isToMaster)
        envelope->to = master;
    // Taken from the connection, whatever the message says, so nobody can speak as somebody else.
    envelope->sender = from._player.userId;
    const auto passed = std::make_shared<const std::string>(Wire::Sealed(*envelope));
    if (!isAboutRights) {
        _shared.Tell(from._room, passed);
        return from.Listen();
    }
    // They change before he hears of it, or his first action would be refused.
    Wire::Player player = receiver->player;
    // The copy keeps the other right as it is, since Allow sets both. The action turns `mayAct`
    // round, but the change carries the outcome, so it may arrive twice.
    if (action == Wire::SetClientFunctions)
        player.mayAct = !player.mayAct;
    else
        player.mayTalk = IsSet("Status", message);
    _shared.Alter(from._room, {.kind = Change::Kind::Allow, .player = player},
                  [this, room = from._room, passed, client = from.shared_from_this()](Refusal refusal) {
                      if (refusal == Refusal::None)
                          _shared.Tell(room, passed);
                      client->Listen();
                  });
}

void Rooms::Lose(Client& client) {
    if (client._isVoice)
        return _voices.Lose(client);
    const auto known = _clients.find(client._player.userId);
    // When a newer connection has his entry, the end of the older one must not cost him his place.
    if (known == _clients.end() || known->second != &client)
        return;
    _clients.erase(known);
    if (const std::string room = std::exchange(client._room, ""); !room.empty())
        _shared.Alter(room, {.kind = Change::Kind::Lose, .player = client._player}, [](Refusal) {});
}

void Rooms::Update(Clock::time_point now) {
    // Made anew each time, so whoever is back or has left drops out by himself. The changes are
    // gathered and sent after the loop, as they alter the rooms that it goes through.
    decltype(_goneSince) gone;
    std::vector<std::pair<std::string, Change>> changes;
    for (const auto& [name, room] : _shared.All()) {
        for (const Room::Member& member : room.Members()) {
            const std::string& userId = member.player.userId;
            // The room has him as connected here, but no client here is in it. His entry may still
            // be under way, or his leaving didn't arrive; LongestEntry decides between them.
            const bool hasLeftUnheard = member.server == _shared.Name() && !FindClient(userId, name);
            if (!member.isLost && !hasLeftUnheard)
                continue;
            const auto known = _goneSince.find({name, userId});
            Clock::time_point& since = gone[{name, userId}];
            since = known == _goneSince.end() ? now : known->second;
            if (now - since < (member.isLost ? Wire::PlaceIsKept : LongestEntry))
                continue;
            // The wait begins again. So the change isn't repeated at every update, and somebody
            // who is declared lost now still has the whole time for which places are kept.
            since = now;
            const auto kind = member.isLost ? Change::Kind::GiveUp : Change::Kind::Lose;
            changes.push_back({name, {.kind = kind, .player = member.player}});
        }
    }
    _goneSince = std::move(gone);
    for (const auto& [name, change] : changes)
        _shared.Alter(name, change, [](Refusal) {});
    // Before Show, which compares its times with this one.
    _now = now;
    // Taken out first, since Show puts a room back in when its time still hasn't come.
    for (const std::string& room : std::exchange(_late, {}))
        Show(room);

    if (std::vector<std::string> others = _shared.OtherServers(); others != _otherServers) {
        _otherServers = std::move(others);
        for (const auto& [userId, client] : _clients)
            client->Send(ToAll(Wire::OtherServers{_otherServers}));
    }
    // The flag is cleared only once the time has come, so a change before that isn't forgotten but
    // waits for the next list.
    if (now < _nextList || !std::exchange(_listHasChanged, false))
        return;
    const Message list = RoomList();
    _nextList = now + TimeToSend(list->size() * _clients.size());
    for (const auto& [userId, client] : _clients) {
        if (client->_room.empty())
            client->Send(list);
    }
}

void Rooms::Show(const std::string& room) {
    _listHasChanged = true;
    _list = nullptr;
    const auto found = _shared.All().find(room);
    const bool isOpen = found != _shared.All().end();
    // Null also when it is too soon to show it again; Update comes back to it then.
    const Message present = isOpen ? PresentInTime(room, found->second) : nullptr;
    if (isOpen) {
        _heard.try_emplace(room, _now);
    } else {
        // What is kept by name goes with the room, or a later one of the same name would inherit
        // it.
        _nextShow.erase(room);
        _heard.erase(room);
        _passed.erase(room);
        _said.erase(room);
    }
    std::vector<Room::Member> missed;
    for (const auto& [userId, client] : _clients) {
        if (client->_room != room)
            continue;
        const Room::Member* member = isOpen ? found->second.Find(userId) : nullptr;
        // He was expelled, the room is over, or he is connected elsewhere by now. End only posts
        // the loss, so `_clients` doesn't change during this loop.
        if (!member || member->server != _shared.Name())
            client->End();
        else if (member->isLost)
            missed.push_back(*member);
        else if (FollowRights(*client, found->second); present)
            SendLatest(*client, "", present);
    }
    // They are connected here although the room has them as lost, so they join again. Apply knows
    // them and asks for no password. It waits until after the loop, since it alters the members.
    for (const Room::Member& member : missed) // by other servers, while this one couldn't be reached
        _shared.Alter(room, {.kind = Change::Kind::Join, .player = member.player, .owner = member.owner},
                      [](Refusal) {});
}

Message Rooms::PresentInTime(const std::string& name, const Room& room) {
    // The least time there is lets a new room be shown at once.
    Clock::time_point& next = _nextShow.try_emplace(name, Clock::time_point::min()).first->second;
    if (next > _now) {
        _late.insert(name);
        return nullptr;
    }
    Message present = ToAll(room.Present());
    // 10000 bytes for 50 members count 25 ms, so after a quiet second about 40 changes show at
    // once, and then one in 25 ms.
    next = std::max(next, _now - LongestBurst) + TimeToSend(present->size() * room.Members().size());
    return present;
}

void Rooms::FollowRights(Client& client, const Room& room) {
    const Room::Member* const member = room.Find(client._player.userId);
    if (!member || room.RoleOf(*member) == Wire::Role::Member)
        return;
    // The larger limit stays when his rights end, as Pass measures an action by its key anyhow.
    // From `_hadRights` Pass can tell that they have ended.
    client.AllowMuch();
    client._hadRights = true;
}

/// What waits from a room before says nothing about this one.
void Rooms::SendLatest(Client& client, const std::string& about, const Message& message,
                       const std::string& from) {
    // After two rooms the key is `2` for the room itself, and `2 ` with the action's key and
    // sender for an avatar, so one can't be taken for the other.
    client.Send(message, from, std::to_string(client._roomsLeft) + about);
}

/// Whoever comes later gets those that he hasn't heard.
Message Rooms::Count(const std::string& room, const Message& line) {
    constexpr std::size_t Most = 30;
    const Engine::Result<Wire::RoomMessage> read = Wire::ReadRoomMessage(*line);
    const auto* said = read ? std::get_if<Wire::Said>(&*read) : nullptr;
    if (!said)
        return line;
    std::deque<Wire::Said>& lines = _said[room];
    const std::int32_t last = lines.empty() ? 0 : lines.back().number;
    lines.push_back(*said);
    lines.back().number = last + 1;
    if (lines.size() > Most)
        lines.pop_front();
    return ToAll(lines.back());
}

void Rooms::Deliver(const std::string& room, const Message& told) {
    if (Wire::IsVoice(*told))
        return _voices.Deliver(room, told);
    const auto found = _shared.All().find(room);
    const bool isAction = Wire::IsAction(*told);
    const Message message = isAction || found == _shared.All().end() ? told : Count(room, told);
    // An empty envelope names no receiver and no sender, so a line of chat also goes back to
    // whoever said it.
    const Engine::Result<Wire::Envelope> envelope =
        isAction ? Wire::ReadEnvelope(*message) : Wire::Envelope(); // all else is for everybody
    if (found == _shared.All().end() || !envelope)
        return;
    if (isAction)
        _heard[room] = _now;
    // The last number of each sender, for those who enter later. He himself goes on from it when
    // he comes back.
    if (envelope->number > 0 && envelope->to.empty() && !Wire::IsAboutPeople(envelope->key))
        _passed[room].numbers.insert_or_assign(std::string(envelope->sender), envelope->number);
    const std::string from = MemberWithoutRights(found->second, *message, *envelope);
    std::set<std::string> filling;
    for (const Room::Member& member : found->second.Members()) {
        const std::string& userId = member.player.userId;
        const bool isMeant = envelope->to.empty() ? userId != envelope->sender : userId == envelope->to;
        // Null for members who are connected to another server.
        Client* const client = isMeant ? FindClient(userId, room) : nullptr;
        if (!client)
            continue;
        // Of an avatar only the latest matters. Everything else has to arrive, and in order, so it
        // has no key.
        if (isAction && Wire::IsAvatar(envelope->key)) {
            SendLatest(*client, " " + std::to_string(envelope->key) + std::string(envelope->sender), message,
                       from);
        } else {
            // Before the other's action, so that he knows which of his own were taken ahead of it.
            if (isAction && client->_taken != client->_toldTaken)
                TellTaken(*client);
            if (isAction)
                NoteQuestion(*client, found->second, *envelope);
            client->Send(message, from, "");
        }
        // Several clients may name the same one, hence a set. He is expelled after the loop, since
        // that alters the members it goes through.
        if (!from.empty())
            filling.insert(client->TakeOutWhoFills());
    }
    filling.erase(""); // nobody, as always
    for (const std::string& userId : filling)
        _shared.Alter(room, {.kind = Change::Kind::Expel, .player = {.userId = userId}}, [](Refusal) {});
}

void Rooms::NoteQuestion(Client& client, const Room& room, const Wire::Envelope& action) const {
    // Only the host's question counts. The answer may be large, so the limit for reading is raised
    // before it comes.
    if (action.key != Wire::SetDicomModelLoaded * Wire::KeysPerReceiver || action.sender != room.HostId())
        return;
    client._asker = action.sender;
    client._asked = _now;
    client.AllowMuch();
}

bool Rooms::IsAnswer(const Client& from, std::string_view to) const {
    constexpr std::chrono::seconds Longest(30);
    // It has to go to the one who asked, within 30 seconds. Without a question `_asker` is empty,
    // which an addressed message can't match.
    return !to.empty() && from._asker == to && _now < from._asked + Longest;
}

void Rooms::TellTaken(Client& client) {
    // Remembered, so it isn't said again until a further action of his has been taken.
    client._toldTaken = client._taken;
    client.Send(ToAll(Wire::Taken{client._taken}));
}

const Message& Rooms::RoomList() {
    // Kept until Show drops it, so many who ask in between cost one list.
    if (_list)
        return _list;
    Wire::RoomList list;
    for (const auto& [name, room] : _shared.All()) {
        Wire::RoomInfo info = room.Info();
        if (info.players == 0)
            continue;
        // With 10 of 10 places taken and one to be had, it tells 9.
        if (room.HasPlaceFor({})) // else nobody would try to get the one that somebody gives up
            info.players = std::min(info.players, info.mostPlayers - 1);
        list.rooms.push_back(std::move(info));
    }
    return _list = ToAll(list);
}

Client* Rooms::FindClient(const std::string& userId, const std::string& room) const {
    // A client who is in another room, or still on his way into this one, counts as not found.
    const auto found = _clients.find(userId);
    return found != _clients.end() && found->second->_room == room ? found->second : nullptr;
}

} // namespace Service
