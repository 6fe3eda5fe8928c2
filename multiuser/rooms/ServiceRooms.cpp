/*
 * Keeps the connection to the rooms and the state of the room this player is in. `Connect` waits
 * for a sign-in, `Open` makes a socket and greets, and what arrives goes through `Hear`, which
 * updates the state and raises the events. Questions wait in `_asked` for their answers;
 * meanwhile, news of a room counts as belonging to the one before. When the socket ends, `Lose`
 * plans the next attempt. A room is held with `_isLost` set until the player is back, is refused
 * or the time runs out.
 */
#include "multiuser/rooms/ServiceRooms.h"

#include "accounts/web/ServiceAddresses.h"
#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/Text.h"
#include "multiuser/wire/VoiceFrame.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <tuple>
#include <utility>
#include <variant>

using namespace Engine;
using Brantor::Utilities::Web::ServiceAddresses;
using Wire::Refusal;

namespace {

constexpr float Pauses[] = {1, 2, 5, 10, 30};   // seconds between attempts
constexpr std::size_t PausesInRoom = 3;         // a lesson doesn't wait longer than for one of the first
constexpr std::chrono::minutes BetweenLooks(3); // that the service is told of; it waits for 10
constexpr float LongestReturn = std::chrono::seconds(Wire::PlaceIsKept).count();

// Both arguments are taken by value, so they live in the routine while it waits, when the caller's
// own are long gone.
Routine After(Wait wait, std::function<void()> then) {
    co_await wait;
    then();
}

/// In place of what `later` was before.
void Plan(Running& later, Wait wait, std::function<void()> then) {
    later.Stop();
    later = Runtime::Current().Scene().Routines().Start(After(std::move(wait), std::move(then)));
}

// By id alone: whoever changes his name or properties is still the same player.
bool IsAmong(const std::vector<Player>& players, const Player& wanted) {
    return std::ranges::find(players, wanted.userId, &Player::userId) != players.end();
}

} // namespace

ServiceRooms::~ServiceRooms() {
    // This comes while the socket is still there to take the farewell. The routines stopped after
    // it hold `this` and mustn't run any more.
    Leave();
    for (const Running& later : {_attempt, _givingUp, _refusing})
        later.Stop();
}

void ServiceRooms::Connect() {
    // Set by the first call, so another one changes nothing.
    if (_player)
        return;
    _player.emplace(Runtime::Current().DataFolder() / "rooms");
    const Handle<ServiceAddresses> services = Runtime::Current().Single<ServiceAddresses>();
    const auto mayAsk = [services] { // whoever has signed in answers for the connection
        return services->Ready().HasHappened() && services->IsAnybodySignedIn() &&
               !services->Credential().empty();
    };
    Plan(_attempt, Until(mayAsk), [this] { Open(); });
}

std::unique_ptr<WebSocket> ServiceRooms::OpenVoice(std::function<void(std::string_view)> hear) {
    if (!_room || _isLost)
        return nullptr;
    // A copy of the latest attempt's target, so the voices go to the same server as the room.
    WebSocket::Target target = _server;
    target.largest = Wire::LargestVoiceFrame;
    target.hear = std::move(hear);
    auto voice = std::make_unique<WebSocket>(target);
    const Wire::Welcome& known = _player->Known();
    voice->Send(Wire::ToMessage(Wire::HelloVoice{known.userId, known.proof, _room->room.name}));
    return voice;
}

void ServiceRooms::Open() {
    const Handle<ServiceAddresses> services = Runtime::Current().Single<ServiceAddresses>();
    if (services->Rooms().empty())
        return;
    _server = {.address = services->Rooms(),
               .credential = services->Credential(),
               .largest = Wire::LargestFrame,
               .fingerprint = services->Fingerprint()};
    if (services->Rooms() == services->Account()) // nobody else may know the key
        _server.account = services->AccountCredential();
    // Each attempt goes to the next server that has these rooms.
    const std::size_t turn = _attempts++ % (_otherServers.size() + 1);
    _place = turn > 0 ? _otherServers[turn - 1] : "";
    // Another server is noted as its address, a '#' and its fingerprint, which has to replace that
    // of the given server.
    if (turn > 0)
        std::tie(_server.address, _server.fingerprint) = SplitOnce(_place, '#');
    _server.address += "/rooms";
    _socket = std::make_unique<WebSocket>(_server);
    _isTrying = true;
    _socket->OnReceived.Add([this](std::string_view message) { Hear(message); });
    _socket->OnEnded.Add([this](const std::string&) { Lose(); });
    const Wire::Welcome& known = _player->Known();
    _socket->Send(Wire::ToMessage(Wire::Hello{std::string(Wire::Version), known.userId, known.proof}));
}

void ServiceRooms::Look() {
    const auto now = std::chrono::steady_clock::now();
    // Calls come frame after frame while the list is shown, so a gap of more than a second means
    // that it was opened anew. That is worth an attempt at once, without waiting for the planned
    // one.
    const bool hasJustOpened = now - std::exchange(_lastLook, now) > std::chrono::seconds(1);
    const bool isBetweenAttempts = _attempts > 0 && !_isWelcome && !_isTrying && !_room;
    if (isBetweenAttempts && (_isResting || hasJustOpened)) {
        // Otherwise the planned attempt would soon replace the socket that is opened here.
        _attempt.Stop();
        _isWakingUp = true;
        Open();
    } else if (_isWelcome && !_room && _aboutMe && now - _toldLook > BetweenLooks) {
        _toldLook = now;
        _socket->Send(Wire::ToMessage(*_aboutMe)); // anything will do
    }
}

void ServiceRooms::Lose() {
    _isTrying = false;
    // Has to be worked out before `_isWelcome` is cleared. A welcome connection that ends with no
    // room and no open question counts as an idle one, so no attempt is planned until `Look` asks
    // for it.
    _isResting = _isWelcome && !_room && _asked.empty();
    if (std::exchange(_isWelcome, false) && !_isResting)
        Log::Warning("The connection to the rooms was lost");
    _whyNot = Refusal::Unreachable;
    // In a room the pauses are 1, 2 and 5 seconds, then 5 each time; outside they go on to 10 and
    // 30.
    const std::size_t pauses = _room ? PausesInRoom : std::size(Pauses);
    if (!_isResting)
        Plan(_attempt, Seconds(Pauses[std::min(_failures++, pauses - 1)]), [this] { Open(); });
    // Only the first loss starts the time limit; failed attempts after it don't extend it.
    // `_whyNot` is read when the time is up, so the latest reason is given.
    if (_room && !std::exchange(_isLost, true)) {
        Plan(_givingUp, Seconds(LongestReturn), [this] { GiveUpRoom(_whyNot); });
        OnPlayersChanged(); // nobody knows who is there
    }

    // Taken out before the refusal is raised, so a handler that tries to enter again doesn't meet
    // old questions.
    const std::deque<Question> asked = std::exchange(_asked, {});
    const bool hadRooms = !std::exchange(_rooms, {}).empty();
    if (std::exchange(_isWakingUp, false) || hadRooms)
        OnRoomsChanged();
    if (std::ranges::count(asked, Question::Enter) > 0)
        OnRefused(Refusal::Unreachable);
}

void ServiceRooms::GiveUpRoom(Refusal why) {
    // First, so that handlers of `OnEnded` find this player in no room.
    Leave();
    OnEnded(why);
}

void ServiceRooms::Introduce(const std::string& name, const Wire::Properties& properties) {
    _aboutMe = {name, properties};
    if (_isWelcome)
        _socket->Send(Wire::ToMessage(*_aboutMe));
}

void ServiceRooms::Create(const RoomInfo& room, const std::string& password) {
    Enter(Wire::CreateRoom{room, password}, password);
}

void ServiceRooms::Join(const std::string& room, const std::string& password) {
    Enter(Wire::JoinRoom{room, password}, password);
}

void ServiceRooms::Enter(const Wire::RoomMessage& message, const std::string& password) {
    Leave();
    _password = password;
    if (_isWelcome)
        return Ask(Question::Enter, message);
    Look(); // so that it works the next time
    // The refusal comes a frame later, when `Create` or `Join` has already returned to its caller.
    Plan(_refusing, NextFrame(), [this] { OnRefused(_whyNot); });
}

void ServiceRooms::Leave() {
    const bool isEntering = std::ranges::count(_asked, Question::Enter) > 0;
    if (!_room && !isEntering)
        return;
    _room.reset();
    _isLost = false;
    _givingUp.Stop();
    // The answers will still come, so the entries must stay in their places and only change their
    // meaning. Whoever enters a second room while the first is unanswered has Leave, Leave, Enter
    // here: two answers are passed over, and the third decides.
    std::ranges::fill(_asked, Question::Leave); // nobody wants to know any more
    if (_isWelcome)
        Ask(Question::Leave, Wire::LeaveRoom());
}

// Answers are matched to questions by their order alone, so whatever gets an answer has to be sent
// through here.
void ServiceRooms::Ask(Question question, const Wire::RoomMessage& message) {
    _asked.push_back(question);
    _socket->Send(Wire::ToMessage(message));
}

bool ServiceRooms::Say(const std::string& text) {
    if (!_room || _isLost)
        return false;
    _socket->Send(Wire::ToMessage(Wire::Say{text}));
    return true;
}

void ServiceRooms::Carry(std::string message) {
    // What is said during a loss is dropped, not kept for later.
    if (!_room || _isLost)
        return;
    _socket->Send(std::move(message));
}

void ServiceRooms::Hear(std::string_view message) {
    if (Wire::IsAction(message)) {
        if (_room && !_isLost && _asked.empty()) // else it belongs to the room before
            Receive(message);
        return;
    }
    const Result<Wire::RoomMessage> read = Wire::ReadRoomMessage(message);
    if (!read)
        return Log::Warning(read.Why());
    std::visit([this](const auto& said) { Hear(said); }, *read);
}

void ServiceRooms::Hear(const Wire::Welcome& welcome) {
    _player->Keep(welcome);
    _isWelcome = true;
    _isTrying = _isWakingUp = false;
    _failures = 0;
    if (_place != std::exchange(_lastPlace, _place)) { // it tells itself where the others are
        _otherServers = _place.empty() ? std::vector<std::string>() : std::vector{_place};
        _heard = 0; // each counts by itself
    }
    if (_aboutMe)
        _socket->Send(Wire::ToMessage(*_aboutMe));
    // Asking doesn't end `_isLost`; only the arrival of the room does. Until then `Carry` and
    // `Say` send nothing.
    if (_isLost)
        Return();
    OnConnected();
}

void ServiceRooms::Return() { Ask(Question::Return, Wire::JoinRoom{_room->room.name, _password, _heard}); }

void ServiceRooms::Hear(const Wire::Answer& answer) {
    // The greeting isn't noted in `_asked`, so an answer that nobody waits for belongs to it. Its
    // refusal is kept for whoever tries to enter while this connection lasts.
    if (_asked.empty()) { // to the greeting
        _whyNot = answer.refusal;
        if (std::exchange(_isWakingUp, false))
            OnRoomsChanged();
        return;
    }
    const Question question = _asked.front();
    _asked.pop_front();
    if (answer.refusal == Refusal::None)
        return; // what the room is like follows
    if (question == Question::Enter)
        OnRefused(answer.refusal);
    else if (question == Question::Return && answer.refusal == Refusal::Unreachable)
        Return(); // the server waits for another one
    else if (question == Question::Return)
        GiveUpRoom(answer.refusal);
}

void ServiceRooms::Hear(const Wire::RoomList& list) {
    if (_room || !_asked.empty())
        return;
    _rooms = list.rooms;
    OnRoomsChanged();
}

void ServiceRooms::Hear(const Wire::Passed& passed) {
    // Has to come before the `PresentRoom` that it belongs to, which uses up `_isAnew` and, on
    // joining, reads the number last taken from here.
    _passed = passed;
    _isAnew = true;
}

void ServiceRooms::Hear(const Wire::PresentRoom& present) {
    if (!_asked.empty()) // of the room before
        return;
    const bool isAnew = std::exchange(_isAnew, false);
    // Replaced before the events, so handlers that ask for `Players` get the new ones, while
    // `before` serves to find who came and went.
    const std::optional<Wire::PresentRoom> before = std::exchange(_room, present);
    if (!before) {
        _heard = 0;
        _rooms.clear();
        OnJoined();
        return OnTaken(_passed.Of(UserId()));
    }
    if (std::exchange(_isLost, false))
        _givingUp.Stop();
    for (const Player& player : before->players) {
        if (!IsAmong(present.players, player))
            OnPlayerLeft(player);
    }
    for (const Player& player : present.players) {
        if (!IsAmong(before->players, player))
            OnPlayerEntered(player);
    }
    OnPlayersChanged();
    // Last, when the handlers have already heard who is there.
    if (isAnew)
        OnReturned();
}

/// One that is no longer among them may only have been silent for a moment, so it stays, as the last.
void ServiceRooms::Hear(const Wire::OtherServers& others) {
    // Knowing A and B and being told of B and C, it ends with B, C, A.
    for (std::string& known : std::exchange(_otherServers, others.addresses)) {
        if (std::ranges::count(others.addresses, known) == 0)
            _otherServers.push_back(std::move(known));
    }
}

void ServiceRooms::Hear(const Wire::Said& said) {
    if (!_room || !_asked.empty()) // it belongs to the room before
        return;
    // `Return` names this number to the server as the last line heard.
    _heard = said.number;
    OnSaid(said);
}
