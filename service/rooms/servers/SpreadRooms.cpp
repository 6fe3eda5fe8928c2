/*
 * Keeps a copy of all rooms on each server and lets one of them, the decider, make the changes.
 * Alter turns a change into a Wish for the decider; Decide tries it on a copy of the room, says
 * the outcome as a Record and takes it in through Learn, and Finish calls back whoever asked.
 * Actions don't pass the decider: Tell says them at once with the room's revision, and Deliver on
 * another server holds them back for a moment if that revision isn't known there yet. Update has
 * to be called again and again, as it drives the talk between servers, the timeouts and the move
 * to another decider.
 */
#include "engine/files/Json.h"
#include "multiuser/wire/ActionFrame.h"
#include "multiuser/wire/Bytes.h"
#include "service/rooms/SharedRooms.h"
#include "service/rooms/servers/ActionOrder.h"
#include "service/rooms/servers/ServerTalk.h"

#include <algorithm>
#include <map>
#include <tuple>
#include <vector>

namespace Service {

namespace {

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;
using Wire::Refusal;

// Update does its timed work at most this often, so the limits below may be overrun by about as
// much.
constexpr auto BetweenChecks = 250ms;
constexpr auto LongestWish = 8s;
constexpr auto LongestWait = 1s;      // of an action for its room
constexpr auto LongestCrossed = 1s;   // while people go on
constexpr auto EndIsRemembered = 60s; // for servers that haven't heard of it

/// What a server's change has made of a room. The latest one counts, so all end alike even when two servers
/// have made changes for a moment.
struct Record {
    std::string name;
    std::int32_t revision = 0; // above all that its server had seen
    std::string by;
    // Without members it means that the room has ended, and Learn then erases it.
    Room room;
    RECORD(Record, name, revision, by, room)
};

/// What a server asks of the one that makes the changes.
struct Wish {
    std::string to;
    std::int32_t id = 0;
    std::string room;
    Change change;
    RECORD(Wish, to, id, room, change)
};

// Answers the Wish that has the same id. Hear drops it on servers that `to` doesn't name.
struct Reply {
    std::string to;
    std::int32_t id = 0;
    Refusal refusal = Refusal::None;
    RECORD(Reply, to, id, refusal)
};

/// Before an action: how far its server has heard the others.
struct Heard {
    ActionOrder::Heard others;
    RECORD(Heard, others)
};

// Sent as the first byte of what is said, so servers that talk to each other need the same order
// here.
enum class Topic : std::uint8_t { Action, Record, Wish, Reply, Heard };

/// What makes an earlier one of its sender needless; empty for what all have to hear.
std::string AboutWhat(const std::string& room, const std::string& message) {
    const Engine::Result<Wire::Envelope> envelope =
        Wire::IsAction(message) ? Wire::ReadEnvelope(message) : Wire::Envelope{.key = -1};
    // A message whose envelope can't be read counts as one that all have to hear.
    if (!envelope || !Wire::IsAvatar(envelope->key))
        return "";
    // If 7 is the key of an avatar, "7 ann den" makes an earlier action 7 of ann in den needless,
    // but none of another sender, key or room.
    return std::to_string(envelope->key) + " " + std::string(envelope->sender) + " " + room;
}

/// For everybody there.
bool ChangesWhatIsShown(const std::string& message) {
    if (!Wire::IsAction(message))
        return false;
    const Engine::Result<Wire::Envelope> envelope = Wire::ReadEnvelope(message);
    // What has a single receiver or is about people takes no place in _order, and neither does an
    // envelope that can't be read.
    return envelope && envelope->to.empty() && !Wire::IsAboutPeople(envelope->key);
}

/// Every server has a copy of all rooms. The one that has run longest changes them; when it is silent, the
/// next one goes on with its own copy.
class Spread final : public SharedRooms {
public:
    // The server starts as its own decider; the first Update puts the eldest in its place. The
    // callbacks keep `this`, so the object has to stay where it is.
    Spread(std::unique_ptr<NatsSubject> subject, std::string address)
        : _talk(std::move(subject), std::move(address)), _decider(_talk.Name()) {
        _talk.OnSaid = [this](const std::string& server, std::int64_t number, std::string_view said) {
            Hear(server, number, said);
        };
        _talk.OnListener = [this] { TellAll(); };
        _talk.OnMissed = [this] { OnMissed(); };
    }

    // `done` is called once, by Finish: with the decider's answer, or with Unreachable when none
    // comes within 8 seconds. If this server is the decider, that happens before Alter returns.
    void Alter(const std::string& room, const Change& change, Done done) override {
        Wish wish{.id = ++_lastWish, .room = room, .change = change};
        wish.change.server = _talk.Name();
        // Has to be there before Ask, which may finish the wish at once. The copy of the wish is
        // kept to ask again when the decider changes.
        _asked.emplace(wish.id, Asked{wish, std::move(done), Clock::now() + LongestWish});
        Ask(std::move(wish));
    }

    void Tell(const std::string& room, Message message) override {
        const bool isOrdered = ChangesWhatIsShown(*message);
        // Said before the action itself, so that others can know what this server had heard when
        // it sent the action.
        if (isOrdered && _order.HasNews(room))
            Say(Topic::Heard, Heard{_talk.Heard()});
        Wire::Writer writer;
        writer.bytes.reserve(message->size() + room.size() + 16);
        writer.Byte(std::uint8_t(Topic::Action));
        writer.Sized(room);
        // The receiver compares this with its own revision. If it knows 4 and reads 5, a change is
        // still on its way, and Deliver lets the action wait.
        writer.Whole(RevisionOf(room));
        writer.bytes += *message;
        const std::int64_t number = _talk.Say(writer.bytes, AboutWhat(room, *message));
        // Only Say gives the number under which the action is ordered, so Add comes after it.
        if (isOrdered)
            _order.Add(room, _talk.Name(), number);
        OnTold(room, message);
    }

    const Rooms& All() const override { return _rooms; }
    const std::string& Secret() const override { return _talk.Secret(); }
    const std::string& Name() const override { return _talk.Name(); }
    std::vector<std::string> OtherServers() const override { return _talk.OtherAddresses(); }
    void OnNews(std::function<void()> wake) override { _talk.OnNews(std::move(wake)); }

    void Update() override {
        _talk.Update();
        const Clock::time_point now = Clock::now();
        if (now < _nextCheck)
            return;
        _nextCheck = now + BetweenChecks;
        // The exchange stores the new decider while comparing, so the wishes asked again below
        // already go to it, or are decided here if it is this server.
        if (const std::string eldest = _talk.Eldest(); eldest != std::exchange(_decider, eldest)) {
            TellAll(); // it may have missed the last changes
            // Goes through a copy, since Ask may finish a wish and take it out of _asked. TellAll
            // comes first, so that the new decider hears of the rooms before it hears the wishes.
            for (const auto& [id, asked] : std::map(_asked))
                Ask(asked.wish);
        }
        GiveUpWishes(now);
        // Left to the decider, or each server would make a change of its own for the same lost
        // member.
        if (_decider == _talk.Name())
            LoseMembersOfSilentServers();
        // Lets actions go on whose second is over, even if the missing record hasn't come.
        DeliverEarly();
        for (const auto& [room, since] : std::map(_crossed)) {
            // The mark is erased before OnCrossed is called, so an order that crosses afterwards
            // starts a new second. A room that has ended meanwhile only loses its mark.
            if (now - since > LongestCrossed && _crossed.erase(room) > 0 && _rooms.contains(room))
                OnCrossed(room);
        }
        // The revision outlives its room for a minute, so that a late, older record can't bring
        // the room back. Rooms that exist keep theirs however old it is.
        std::erase_if(_revisions, [&](const auto& known) {
            return !_rooms.contains(known.first) && now - known.second.since > EndIsRemembered;
        });
    }

private:
    struct Asked {
        Wish wish;
        Done done;
        Clock::time_point until;
    };
    struct Revision {
        std::int32_t number = 0;
        std::string by;
        Clock::time_point since;
    };
    /// An action from another server, which knew this revision of the room.
    struct Told {
        std::string server;
        std::int64_t number;
        std::string room;
        std::int32_t revision;
        Message message;
        Clock::time_point since;
    };

    template <class T> void Say(Topic topic, const T& record, const std::string& about = "") {
        _talk.Say(std::string(1, char(topic)) + Engine::ToJson(record), about);
    }
    /// What a room was like before counts for nobody.
    void Say(const Record& record) { Say(Topic::Record, record, "room " + record.name); }

    // Takes apart what Say and Tell have put together. Text that can't be parsed is dropped, and
    // so is a Wish or Reply for another server.
    void Hear(const std::string& server, std::int64_t number, std::string_view said) {
        Wire::Reader reader(said);
        const auto topic = Topic(reader.Byte());
        if (topic == Topic::Action) {
            // Braced initializers run in the order in which they are written: the room is read
            // before the revision, just as Tell wrote them, and what is left is the message.
            Told told{.server = server,
                      .number = number,
                      .room = reader.Text(),
                      .revision = reader.Whole(),
                      .since = Clock::now()};
            told.message = std::make_shared<const std::string>(reader.Left());
            return Deliver(std::move(told));
        }
        const std::string_view text = reader.Left();
        if (topic == Topic::Record) {
            if (Engine::Result<Record> record = Engine::FromJson<Record>(text))
                Learn(std::move(*record));
        } else if (topic == Topic::Wish) {
            // Decide runs while the Reply is being built, so the Record is said before it. Finish
            // on the other side relies on that when it looks for the new member.
            if (const Engine::Result<Wish> wish = Engine::FromJson<Wish>(text);
                wish && wish->to == _talk.Name())
                Say(Topic::Reply, Reply{server, wish->id, Decide(*wish)});
        } else if (topic == Topic::Reply) {
            if (const Engine::Result<Reply> reply = Engine::FromJson<Reply>(text);
                reply && reply->to == _talk.Name())
                Finish(reply->id, reply->refusal);
        } else if (topic == Topic::Heard) {
            if (Engine::Result<Heard> heard = Engine::FromJson<Heard>(text))
                _order.Learn(server, std::move(heard->others));
        }
    }

    // Changes.

    void Ask(Wish wish) {
        // Set here and not in Alter, because the same wish may be asked again of another decider.
        wish.to = _decider;
        if (_decider == _talk.Name())
            Finish(wish.id, Decide(wish));
        else
            Say(Topic::Wish, wish);
    }

    // Works on a copy of the room: a refused change leaves _rooms as it was and tells nobody. For
    // a room that isn't known it starts with an empty Room, and Apply judges whether the change
    // fits that.
    Refusal Decide(const Wish& wish) {
        const auto found = _rooms.find(wish.room);
        // Above the revisions of all rooms, not just of this one. If the room stands at 3 and the
        // latest anywhere is 7, it gets 8, and Learn takes it as newer.
        Record record{.name = wish.room, .revision = _latest + 1, .by = _talk.Name()};
        if (found != _rooms.end())
            record.room = found->second;
        const Refusal refusal = record.room.Apply(wish.change);
        if (refusal != Refusal::None)
            return refusal;
        // Comes before Learn, which takes the record away and calls OnChanged; what that sets off
        // is then said after the change itself.
        Say(record);
        Learn(std::move(record));
        return refusal;
    }

    // The wish is taken out before `done` runs, so a second answer finds nothing, and `done` may
    // ask for further changes.
    void Finish(std::int32_t id, Refusal refusal) {
        const auto asked = _asked.extract(id);
        if (!asked) // a server that is silent by now has answered after all
            return;
        const Wish& wish = asked.mapped().wish;
        const bool enters =
            wish.change.kind == Change::Kind::Create || wish.change.kind == Change::Kind::Join;
        const auto room = _rooms.find(wish.room);
        // Even an accepted entry may not show here, for instance when a newer record from another
        // server has replaced the one with the member. The asker then hears NoRoom and doesn't
        // enter a room that lacks him.
        const bool isThere = room != _rooms.end() && room->second.Find(wish.change.player.userId);
        asked.mapped().done(refusal == Refusal::None && enters && !isThere ? Refusal::NoRoom : refusal);
    }

    void GiveUpWishes(Clock::time_point now) {
        for (const auto& [id, asked] : std::map(_asked)) {
            if (now > asked.until)
                Finish(id, Refusal::Unreachable);
        }
    }

    void LoseMembersOfSilentServers() {
        // Collected first, because Decide changes _rooms through Learn while the loops would still
        // be going through it. These wishes have no id, as nobody waits for an answer.
        std::vector<Wish> lost;
        for (const auto& [name, room] : _rooms) {
            for (const Room::Member& member : room.Members()) {
                if (!member.isLost && _talk.IsSilent(member.server))
                    lost.push_back({.room = name,
                                    .change = {.kind = Change::Kind::Lose,
                                               .player = member.player,
                                               .server = member.server}});
            }
        }
        for (const Wish& wish : lost)
            Decide(wish);
    }

    // What is known of rooms.

    void Learn(Record record) {
        // A room not heard of before gets revision 0 here, so its first record counts as newer.
        Revision& known = _revisions[record.name];
        // The higher revision wins, and between equal ones the greater name: of (5, "a") and (5,
        // "b") all servers end with "b", whichever comes first. A repeated record is equal and
        // changes nothing.
        if (std::tie(record.revision, record.by) <= std::tie(known.number, known.by))
            return;
        known = {record.revision, record.by, Clock::now()};
        _latest = std::max(_latest, record.revision);
        if (record.room.Members().empty()) {
            _rooms.erase(record.name);
            _order.Forget(record.name);
        } else {
            _rooms.insert_or_assign(record.name, std::move(record.room));
        }
        // Called when _rooms is up to date, and before the waiting actions, which may build on
        // this change.
        OnChanged(record.name);
        DeliverEarly();
    }

    void TellAll() {
        // Goes through _revisions and not _rooms, so that ended rooms are told too, as an empty
        // Room. Revision and server stay those of the change, so whoever knows it already ignores
        // the repetition.
        for (const auto& [name, revision] : _revisions) {
            const auto room = _rooms.find(name);
            Say(Record{name, revision.number, revision.by, room == _rooms.end() ? Room() : room->second});
        }
    }

    std::int32_t RevisionOf(const std::string& room) const {
        const auto known = _revisions.find(room);
        return known == _revisions.end() ? 0 : known->second.number;
    }

    // Actions. The change that came before one may have been told by another server, and still be on its way.

    void Deliver(Told told) {
        // An action told at revision 5 waits while 4 is known here, but for a second at most,
        // counted from its arrival; then it goes on without the change.
        const bool isEarly = RevisionOf(told.room) < told.revision && Clock::now() - told.since < LongestWait;
        // Once one action of a room waits, later ones line up behind it even if they aren't early
        // themselves. Otherwise they would overtake it.
        if (isEarly || std::ranges::count(_early, told.room, &Told::room) > 0)
            return _early.push_back(std::move(told));
        // emplace keeps the time of the first crossing, so further ones don't put off OnCrossed.
        if (ChangesWhatIsShown(*told.message) && !_order.Add(told.room, told.server, told.number))
            _crossed.emplace(told.room, Clock::now());
        OnTold(told.room, told.message);
    }
    void DeliverEarly() {
        // Deliver may put an action back into _early, so the loop runs over the old list, taken
        // out beforehand. Whatever has to wait again keeps its order.
        for (Told& told : std::exchange(_early, {}))
            Deliver(std::move(told));
    }

    // Declared before _decider and _order, as both are initialized with its name.
    ServerTalk _talk;
    std::string _decider;
    Rooms _rooms;
    std::map<std::string, Revision> _revisions; // also of rooms that have just ended
    // Wishes are numbered by each server for itself, which is why a Reply has to name its receiver
    // as well as the id.
    std::int32_t _latest = 0, _lastWish = 0;
    std::map<std::int32_t, Asked> _asked;
    std::vector<Told> _early;
    ActionOrder _order{_talk.Name()};
    std::map<std::string, Clock::time_point>
        _crossed; // rooms where others have seen another order, since when
    Clock::time_point _nextCheck;
};

} // namespace

Engine::Result<std::unique_ptr<SharedRooms>> RoomsOverNats(const std::string& nats, std::string address) {
    Engine::Result<std::unique_ptr<NatsSubject>> subject = NatsSubject::Connect(nats);
    if (!subject)
        return Engine::Error(subject.Why());
    return std::unique_ptr<SharedRooms>(std::make_unique<Spread>(std::move(*subject), std::move(address)));
}

} // namespace Service
