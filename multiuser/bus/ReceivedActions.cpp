/*
 * Brings what others do in the room into an order that this program can replay, and keeps the
 * user's own actions on top where others have them so. `Take` receives frames: each is done at
 * once, waits in `_waiting` or is left out, and `GoOn` works off the queue frame by frame while
 * `MustWait` allows it. `Act` numbers the user's own actions in `_own`, which `DoAgain` replays
 * over whatever came in beneath them. `TakeWorkspace` starts from a whole state and adds what its
 * sender hadn't seen. `Enter` must come before a new room's actions, `Return` after a lost
 * connection.
 */
#include "multiuser/bus/ReceivedActions.h"

#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/Text.h"
#include "multiuser/bus/AllStateactions.h"
#include "multiuser/bus/Arriving.h"

#include <algorithm>
#include <chrono>
#include <iterator>
#include <limits>
#include <utility>

using namespace Engine;

namespace {

// Seconds.
constexpr double Remembered = 15;   // no workspace is longer on its way
// Limits two waits: that for a workspace after `AwaitWorkspace`, and that for the actions which a
// workspace has announced behind itself.
constexpr double LongestPause = 10; // for one that somebody may never send

// Marks entries of the queue that replay nothing: those that carry a function in `act`, and those
// that `ForgetReplacedBy` has emptied.
constexpr int None = -1; // in place of a key

// Keys are grouped in blocks of `KeysPerReceiver`, so the integer division gives the same receiver
// for all actions of a block.
int ReceiverOf(int key) { return key / Wire::KeysPerReceiver; }

/// Another volume, in place of the one that is shown or still arriving.
bool IsVolume(int key) {
    return ReceiverOf(key) == Wire::SetLoadDicomFile || ReceiverOf(key) == Wire::SetLoadDicomScene;
}

/// It says where something stands now, so of several the last one alone counts.
bool IsPlace(int key) {
    switch (ReceiverOf(key)) {
    case Wire::SetBodyPosition:
    case Wire::SetBodyRotation:
    case Wire::SetBodyScale:
    case Wire::SetMoveProbe:
    case Wire::SetDicomDrag:
        return true;
    default:
        return false;
    }
}

/// Each goes on from where the last one has led.
bool IsStep(int key) { return ReceiverOf(key) == Wire::SetZoom; }

double Now() { return Runtime::Current().Time(); }

// Own numbers count up from 1 where nothing has passed yet, so 0 for somebody unknown means that
// nothing of his is known, and all he has done counts as news.
int NumberOf(const std::string& userId, const std::map<std::string, int>& numbers) {
    const auto last = numbers.find(userId);
    return last == numbers.end() ? 0 : last->second;
}

/// Those that belong to a workspace.
int BehindOf(const NetValues& workspace) {
    constexpr int Most = 10'000;
    const auto* behind = AllStateactions::Find<std::int32_t>(workspace, "Behind");
    // The count comes from another program: a missing one means none, a negative one becomes 0,
    // and the upper bound keeps `_missingBehind` from growing without end.
    return behind ? std::clamp(*behind, 0, Most) : 0;
}

/// Nobody may fill the memory by it, nor use up the numbers.
std::map<std::string, int> KnownFrom(std::string_view text) {
    constexpr std::size_t Most = 1000, LongestId = 64;
    constexpr int Highest = 1'000'000'000;
    // Reads what `Known` writes: "a:5 b:7" becomes a with 5 and b with 7. A number that can't be
    // parsed counts as 0, and entries with too long an id or beyond the limit are skipped. The
    // highest number leaves room for `TakeWorkspace` to add it to the own ones without overflow.
    std::map<std::string, int> known;
    for (const std::string_view entry : Split(text, ' ')) {
        const auto [sender, number] = SplitOnce(entry, ':');
        if (sender.size() <= LongestId && known.size() < Most)
            known[std::string(sender)] = std::clamp(ParseInt(number).value_or(0), 0, Highest);
    }
    return known;
}

} // namespace

// Just the first key of that receiver; its other keys are ordinary actions.
bool ReceivedActions::IsWorkspace(int key) { return key == Wire::SetSceneData * Wire::KeysPerReceiver; }

// The order of the checks matters: news about people goes past the queue, and an unwanted answer
// is dropped before it can count as missing or replace anything.
void ReceivedActions::Take(const Wire::ActionFrame& frame) {
    if (Wire::IsAboutPeople(frame.key))
        return _program.replay(frame.key, frame.values, frame.sender);
    if (!frame.to.empty() && !IsWanted(frame))
        return _program.leaveOut(frame.key, frame.values);
    // `ownBefore` tells which of the user's own actions came before this one. While `_taken` is
    // unknown it is the highest number, so that `Do` finds no own action later than this one and
    // repeats none.
    Received action{
        frame.key, frame.values, frame.sender, frame.number, _taken.value_or(std::numeric_limits<int>::max()),
        Now()};
    if (IsWorkspace(frame.key))
        return TakeWorkspace(action);
    const bool isBehind = _missingBehind > 0 && frame.sender == _sender && Now() < _behindUntil;
    // A volume doesn't queue, as what waits may be waiting for the old one to arrive. One that
    // belongs to the workspace replaces nothing that came after it.
    if (IsVolume(frame.key)) {
        if (isBehind)
            --_missingBehind;
        else
            ForgetReplacedBy(action);
        return Do(action);
    }
    // Once anything waits, the next action must wait too, even if `MustWait` has become false
    // meanwhile; otherwise it would overtake the queue.
    if (ReceiverOf(frame.key) == Wire::SetChangedPartStateData || (_waiting.empty() && !MustWait()))
        return Do(action);
    const Result<std::string> message = Wire::ToMessage(frame);
    action.bytes = message ? message->size() : 0;
    // The size as a message stands for the memory it takes. Beyond the limit this action is
    // dropped, and the workspace that is asked for instead has to make up for it.
    if (_bytes + action.bytes > Wire::LargestFrame) {
        Log::Warning("The room sent more than can wait");
        return OnOutOfStep();
    }
    if (isBehind) {
        --_missingBehind;
        _bytes += action.bytes;
        action.isBehind = true;
        // Goes behind the earlier ones of the workspace but before all else. With `_waitingBehind`
        // at 2 it is inserted at index 2, so the own actions and later ones of others still come
        // on top.
        _waiting.insert(_waiting.begin() + std::ptrdiff_t(_waitingBehind++), std::move(action));
        return;
    }
    if (IsPlace(frame.key))
        ForgetEarlierPlace(action);
    Wait(std::move(action));
}

/// Several may have been asked. Who lacks nothing needs no answer, as a host sends it to whoever enters.
bool ReceivedActions::IsWanted(const Wire::ActionFrame& answer) {
    // The rest of a workspace that has been taken is addressed to this user as well, and must not
    // be held against the counts below.
    if (_missingBehind > 0 && answer.sender == _sender)
        return true;
    if (!IsWorkspace(answer.key) && ReceiverOf(answer.key) != Wire::SetChangedPartStateData) {
        // A workspace that was left out is followed by its own actions, which make no sense
        // without it. If it announced 3, the next three from that sender are left out and the
        // fourth is taken.
        const auto unwanted = _unwanted.find(answer.sender);
        if (unwanted == _unwanted.end() || unwanted->second == 0)
            return true;
        --unwanted->second;
        return false;
    }
    // The first to answer is chosen, and the parts of his answer belong together; anybody else's
    // is left out from then on.
    if (_lacksWorkspace && _answering.empty())
        _answering = answer.sender;
    const bool isWanted = _lacksWorkspace && answer.sender == _answering;
    if (!isWanted && IsWorkspace(answer.key))
        _unwanted[answer.sender] = BehindOf(answer.values);
    return isWanted;
}

/// What its sender hadn't seen yet comes on top, be it the user's own or the others'.
void ReceivedActions::TakeWorkspace(const Received& workspace) {
    ForgetOld();
    const auto* text = AllStateactions::Find<std::string>(workspace.values, "Known");
    const Numbers known = text ? KnownFrom(*text) : Numbers();
    if (!_program.mayAct())
        ForgetUnsent();
    // Compares with what the sender of the workspace knew: if he had "b:7", b's action 7 is in it
    // and 8 must be done again. Without such a text nobody can tell, so just the functions in the
    // queue survive.
    const auto isNews = [&](const Received& action) {
        return action.act || (text && action.number > NumberOf(action.sender, known));
    };
    std::deque<Received> later;
    // What was done here comes before what still waits, which keeps the order in which it arrived.
    std::ranges::copy_if(std::exchange(_history, {}), std::back_inserter(later), isNews);
    std::ranges::copy_if(std::exchange(_waiting, {}), std::back_inserter(later), isNews);
    _bytes = 0;
    for (const Received& action : later)
        _bytes += action.bytes;

    const int lastOwn = text ? NumberOf(_program.userId(), known) : workspace.ownBefore;
    // Must be set before the replay below: `IsOutdated`, `IsWorkedOn` and `IsNews` answer by it
    // while the workspace is being taken over, and say false once it is cleared.
    _isNews = [lastOwn](const Own& own) { return own.number > lastOwn; };
    if (text && lastOwn > _last) { // program and server have both begun anew, so only the others know it
        // Moves the numbers past those that the others know already. With `_last` at 2 and
        // `lastOwn` at 40, the actions 1 and 2 become 41 and 42, so they count as news and get
        // sent.
        for (Own& own : _own)
            own.number += lastOwn;
        _last += lastOwn;
        _sent += lastOwn;
    }
    if (text)
        _sent = std::max(_sent, lastOwn);
    _program.replay(workspace.key, workspace.values, workspace.sender);
    _awaitsUntil = 0;
    _lacksWorkspace = false;
    _sender = workspace.sender;
    _missingBehind = BehindOf(workspace.values);
    _waitingBehind = 0;
    _behindUntil = Now() + LongestPause;
    _done = known;
    NoteDone(workspace);
    // Runs when the actions behind the workspace are through, since those are inserted in front of
    // it. The own actions are then replayed on top, and what was held back goes out. The copy of
    // `isNews` outlives the member that is cleared first.
    later.push_front({.key = None, .time = Now(), .act = [this, isNews = _isNews] {
                          _isNews = {};
                          DoAgain(isNews);
                          SendRest();
                      }});
    _waiting = std::move(later);
    GoOnLater();
}

bool ReceivedActions::IsOutdated(int key, const NetValues& values) const {
    const ActionScope scope = ActionScope::Of(key, values);
    return _isNews &&
           std::ranges::any_of(_own, [&](const Own& own) { return _isNews(own) && own.scope.Covers(scope); });
}

bool ReceivedActions::IsWorkedOn(int key, const NetValues& values) const {
    const ActionScope scope = ActionScope::Of(key, values);
    return _isNews && std::ranges::any_of(_own, [&](const Own& own) {
               return _isNews(own) && !own.scope.IsApartFrom(scope);
           });
}

bool ReceivedActions::IsNews(int key, const NetValues& values) const {
    return _isNews && std::ranges::any_of(_own, [&](const Own& own) {
               return own.key == key && _isNews(own) && std::ranges::all_of(values, [&](const auto& value) {
                          const auto found = own.values.find(value.first);
                          return found != own.values.end() && found->second == value.second;
                      });
           });
}

// Keeps `act` in turn with the others' actions: at once if nothing is ahead of it, else from the
// queue.
void ReceivedActions::Then(Action<> act) {
    if (_waiting.empty() && !MustWait())
        return act();
    Wait({.key = None, .time = Now(), .act = std::move(act)});
}

void ReceivedActions::Wait(Received action) {
    _bytes += action.bytes;
    _waiting.push_back(std::move(action));
    GoOnLater();
}

// At most one routine works on the queue; it ends when the queue is empty, and the next entry
// starts another.
void ReceivedActions::GoOnLater() {
    if (!std::exchange(_isGoingOn, true))
        Runtime::Current().Scene().Routines().Start(GoOn(this));
}

/// Among those behind which nothing else has come.
void ReceivedActions::ForgetEarlierPlace(const Received& later) {
    const ActionScope scope = ActionScope::Of(later.key, later.values);
    // Runs from the back and stops at the first action of another kind, as that may depend on the
    // place before it. One hit is enough, since earlier ones were dropped in the same way when
    // their successors came.
    for (auto action = _waiting.rbegin(); action != _waiting.rend() && IsPlace(action->key); ++action) {
        if (action->key != later.key || action->sender != later.sender ||
            !scope.Covers(ActionScope::Of(action->key, action->values)))
            continue;
        _bytes -= action->bytes;
        _waiting.erase(std::next(action).base());
        return;
    }
}

// Looks at the front alone. A function that `DoFirst` puts there has a fresh time, so the patience
// begins anew with it.
bool ReceivedActions::HasWaited(double seconds) const {
    return !_waiting.empty() && Now() > _waiting.front().time + seconds;
}

// While a workspace's actions are announced but none is at the front yet, those of others would
// come too early. As soon as one is there, it may be done.
bool ReceivedActions::MustWait() const {
    const bool isIncomplete = _missingBehind > 0 && _waitingBehind == 0 && Now() < _behindUntil;
    return Arriving::IsAnything() || IsAnswerAwaited() || isIncomplete;
}

/// Who falls behind the lesson gets the workspace as it is by then, in place of all that waits.
Routine ReceivedActions::GoOn(Handle<ReceivedActions> self) {
    // After 15 seconds of being stuck a workspace is asked for, once; after 30 the queue goes on
    // even though something is still arriving.
    constexpr double Patience = 15, LongestAnswer = 15;
    constexpr auto LongestInFrame = std::chrono::milliseconds(50);
    const auto isHopeless = [self] { return self->HasWaited(Patience + LongestAnswer); };
    bool hasAsked = false;
    while (self && !self->_waiting.empty()) {
        const bool isStuck = self->HasWaited(Patience) && self->MustWait();
        if (!isStuck)
            hasAsked = false;
        else if (!self->IsAnswerAwaited() && !std::exchange(hasAsked, true))
            self->OnOutOfStep();
        const auto until = std::chrono::steady_clock::now() + LongestInFrame;
        // `self` is checked before each action, because the last one may have ended this object.
        // The time limit spreads a long queue over several frames.
        while (self && !self->_waiting.empty() && (!self->MustWait() || isHopeless()) &&
               std::chrono::steady_clock::now() < until) {
            // Taken out before it is done, as doing it can change the queue.
            const Received next = std::move(self->_waiting.front());
            self->_waiting.pop_front();
            self->_bytes -= next.bytes;
            self->_waitingBehind -= self->_waitingBehind > 0;
            self->Do(next);
        }
        co_await NextFrame();
    }
    if (self)
        self->_isGoingOn = false;
}

void ReceivedActions::Do(const Received& action) {
    if (action.act)
        return action.act();
    NoteDone(action);
    if (action.key == None)
        return;
    if (action.isBehind && _program.takeBehind(action.key, action.values, action.sender))
        return;
    // Goes into the history even if an own action covers it below, as a workspace that arrives
    // later may lack it.
    ForgetOld();
    _history.push_back(action);
    const ActionScope scope = ActionScope::Of(action.key, action.values);
    const int before = std::max(action.ownBefore, _workspace); // the others have it on top of that
    // With `ownBefore` at 4, the own action 5 came later for everybody. If it covers this one,
    // replaying would just undo it here; if it merely touches the same things, it is done again
    // afterwards.
    const auto covers = [&](const Own& own) { return own.number > before && own.scope.Covers(scope); };
    if (std::ranges::any_of(_own, covers))
        return;
    _program.replay(action.key, action.values, action.sender);
    const auto isTouched = [scope, before](const Own& own) {
        return own.number > before && !own.scope.IsApartFrom(scope);
    };
    if (!Arriving::IsAnything())
        return DoAgain(isTouched);
    // Own actions need what is still arriving, so they wait at the front, ahead of anything else
    // from the others.
    DoFirst([this, isTouched] { DoAgain(isTouched); }); // with what he does until then
}

void ReceivedActions::NoteDone(const Received& action) {
    int& last = _done[action.sender];
    last = std::max(last, action.number);
}

void ReceivedActions::DoFirst(Action<> act) {
    _waiting.push_front({.key = None, .time = Now(), .act = std::move(act)});
    ++_waitingBehind; // more of them may follow
    GoOnLater();
}

/// With all that he has done on top of it since. Each step finds there what the last one has brought.
void ReceivedActions::DoAgain(const std::function<bool(const Own&)>& isMeant, int from) {
    // Collects what is meant and whatever builds on it. If A is meant, B touches A and C touches
    // B, all three are repeated, in their old order.
    std::vector<Own> again;
    for (const Own& own : _own) {
        if (own.scope.changes != 0 && (isMeant(own) || std::ranges::any_of(again, [&](const Own& earlier) {
                                           return !own.scope.IsApartFrom(earlier.scope);
                                       })))
            again.push_back(own);
    }
    for (auto own = again.begin(); own != again.end(); ++own) {
        // A later action that covers this one makes it superfluous. Steps of the same key are the
        // exception: two zooms add up, so both are needed.
        const auto covers = [own](const Own& later) {
            return later.scope.Covers(own->scope) && !(later.key == own->key && IsStep(own->key));
        };
        if (own->number < from || std::any_of(std::next(own), again.end(), covers))
            continue;
        _program.replay(own->key, own->values, "");
        // Stops where an action has started something that arrives later, and goes on from the
        // next number. If 7 loads, the rest resumes at 8, including what the user has added by
        // then.
        if (Arriving::IsAnything() && std::next(own) != again.end())
            return DoFirst([this, isMeant, next = own->number + 1] { DoAgain(isMeant, next); });
    }
}

/// His rights have ended meanwhile.
void ReceivedActions::ForgetUnsent() {
    std::erase_if(_own, [this](const Own& own) { return own.number > _sent; });
}

// Oldest first, and from here on `Act` sends directly again. What can't be sent keeps a number
// above `_sent`.
void ReceivedActions::SendRest() {
    _isRestWaiting = false;
    if (!_program.mayAct())
        ForgetUnsent();
    for (const Own& own : _own) {
        if (own.number > _sent && _program.send(own.key, own.values, own.number))
            _sent = own.number;
    }
}

void ReceivedActions::Forget() {
    // Functions stay, as they hold steps that still have to happen, such as `SendRest`. If one of
    // three entries in the front part is a function, `_waitingBehind` falls from 3 to 1.
    const auto isForgotten = [](const Received& action) { return !action.act; };
    const auto behind = _waiting.begin() + std::ptrdiff_t(std::min(_waitingBehind, _waiting.size()));
    _waitingBehind -= std::size_t(std::count_if(_waiting.begin(), behind, isForgotten));
    std::erase_if(_waiting, isForgotten);
    _bytes = 0;
}

/// Their numbers still count in their turn, or a workspace from here would lack them.
void ReceivedActions::ForgetReplacedBy(const Received& later) {
    const ActionScope scope = ActionScope::Of(later.key, later.values);
    for (Received& action : _waiting) {
        if (action.act || !scope.Covers(ActionScope::Of(action.key, action.values)))
            continue;
        _bytes -= std::exchange(action.bytes, 0);
        action.key = None;
        action.values.clear();
    }
}

void ReceivedActions::Act(int key, const NetValues& values) {
    constexpr std::size_t Most = 5000;
    ActionScope scope = ActionScope::Of(key, values);
    ForgetOld();
    // Dragging would otherwise fill the list: just the last place of the same thing is kept.
    if (IsPlace(key))
        std::erase_if(_own, [&](const Own& own) { return own.key == key && scope.Covers(own.scope); });
    if (_own.size() >= Most)
        _own.pop_front();
    _own.push_back({key, values, ++_last, Now(), std::move(scope)});
    // While older actions are held back, a new one must not overtake them; `SendRest` sends it in
    // its turn.
    if (!_isRestWaiting && _program.send(key, values, _last))
        _sent = _last;
}

/// Only a workspace that is still on its way can lack it.
void ReceivedActions::ForgetOld() {
    const double oldest = Now() - Remembered;
    const int taken = _taken.value_or(0);
    // A waiting action needs the own ones after its `ownBefore`. With 9 taken and 6 at the front
    // of the queue, 7 to 9 are kept however old they are.
    const int earliest = _waiting.empty() ? taken : std::min(taken, _waiting.front().ownBefore);
    std::erase_if(_own, [&](const Own& own) { return own.number <= earliest && own.time < oldest; });
    while (!_history.empty() && _history.front().time < oldest)
        _history.pop_front();
}

// Nothing of the last room may reach this one. The numbers go on from what the room has had from
// this user before.
void ReceivedActions::Enter(const Wire::Passed& passed) {
    Forget();
    _own.clear();
    _history.clear();
    _done.clear();
    _taken.reset();
    _isNews = {};
    _isRestWaiting = _lacksWorkspace = false;
    _awaitsUntil = 0;
    _missingBehind = 0;
    _workspace = 0;
    _hasLostWorkspace = false;
    _unwanted.clear();
    _last = _sent = passed.Of(_program.userId());
}

void ReceivedActions::Return(const Wire::Passed& passed) {
    // A server that has begun anew may not know him. What has gone out before has mostly arrived.
    if (passed.isWhole || passed.numbers.contains(_program.userId()))
        _sent = passed.Of(_program.userId());
    // What the server hasn't got counts as unsent again: if 12 had gone out and it knows 9, then
    // 10 to 12 go out with the next `SendRest`.
    _taken = _sent;
    _hasLostWorkspace = _workspace > _sent;
    _unwanted.clear(); // whatever was on its way is lost
}

// Tells whether this program can go on without a workspace. An action that still waits counts as
// here: if b's last is 7, then 5 done and 7 in the queue will do.
bool ReceivedActions::HasAll(const Wire::Passed& passed) const {
    const auto isHere = [&](const std::pair<const std::string, int>& last) {
        const auto& [userId, number] = last;
        return userId == _program.userId() || NumberOf(userId, _done) >= number ||
               std::ranges::any_of(_waiting, [&](const Received& action) {
                   return action.sender == userId && action.number >= number;
               });
    };
    return passed.isWhole && !HasActedInVain() && _missingBehind == 0 &&
           std::ranges::all_of(passed.numbers, isHere);
}

// Such actions show here but will reach nobody, so this program differs from the room.
bool ReceivedActions::HasActedInVain() const {
    return !_program.mayAct() &&
           std::ranges::any_of(_own, [this](const Own& own) { return own.number > _sent; });
}

void ReceivedActions::AwaitNoWorkspace() {
    _awaitsUntil = 0;
    // Through the queue, so that what the others did before is replayed first.
    Then([this] { SendRest(); });
}

void ReceivedActions::AwaitWorkspace() {
    // Whoever answers first may be chosen anew, even if the one chosen before has gone silent.
    _answering.clear();
    if (std::exchange(_lacksWorkspace, true)) // the others' actions have waited for it
        return;
    _awaitsUntil = Now() + LongestPause;
    _isRestWaiting = true;
    // This entry also keeps the queue from being empty, so the others' actions line up behind it.
    // `_lacksWorkspace` outlasts the pause, so a late workspace is still taken.
    Wait({.key = None, .time = Now(), .act = [this] { SendRest(); }}); // if none comes
}

bool ReceivedActions::IsAnswerAwaited() const { return Now() < _awaitsUntil; }

std::string ReceivedActions::Known() const {
    Numbers known = _done;
    // The user's own count up to the last one, sent or not, since all of them are in what is shown
    // here.
    known[_program.userId()] = _last;
    std::string text;
    for (const auto& [sender, number] : known)
        text += (text.empty() ? "" : " ") + sender + ":" + std::to_string(number);
    return text;
}
