#include "multiuser/bus/ReceivedActions.h"

#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/Text.h"
#include "multiuser/bus/AllStateactions.h"
#include "multiuser/bus/Arriving.h"

#include <algorithm>
#include <chrono>
#include <iterator>
#include <utility>

using namespace Engine;

namespace {

// Seconds.
constexpr double Remembered = 15;   // no workspace is longer on its way
constexpr double LongestPause = 10; // for one that somebody may never send

constexpr int None = -1; // in place of a key

int ReceiverOf(int key) { return key / Wire::KeysPerReceiver; }

bool IsWorkspace(int key) { return key == Wire::SetSceneData * Wire::KeysPerReceiver; }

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

int OrderOf(const NetValues& values) {
    const auto* order = AllStateactions::Find<std::int32_t>(values, "Order");
    return order ? *order : 0;
}

double Now() { return Runtime::Current().Time(); }

} // namespace

void ReceivedActions::Take(const Wire::ActionFrame& frame) {
    if (Wire::IsAboutPeople(frame.key))
        return _program.replay(frame.key, frame.values, frame.sender);
    Received action{frame.key, frame.values, frame.sender, _taken.value_or(Unsent), Now()};
    if (IsWorkspace(frame.key))
        return TakeWorkspace(action);
    const bool isBehind = _missingBehind > 0 && frame.sender == _sender && Now() < _behindUntil;
    if (IsVolume(frame.key)) {
        if (isBehind)
            --_missingBehind;
        else
            ForgetReplacedBy(action);
        return Do(action);
    }
    if (ReceiverOf(frame.key) == Wire::SetChangedPartStateData || (_waiting.empty() && !MustWait()))
        return Do(action);
    const Result<std::string> message = Wire::ToMessage(frame);
    action.bytes = message ? message->size() : 0;
    if (_bytes + action.bytes > Wire::LargestFrame) {
        Log::Warning("The room sent more than can wait");
        return OnOutOfStep();
    }
    if (isBehind) {
        --_missingBehind;
        _bytes += action.bytes;
        action.isBehind = true;
        _waiting.insert(_waiting.begin() + std::ptrdiff_t(_waitingBehind++), std::move(action));
        return;
    }
    if (IsPlace(frame.key))
        ForgetEarlierPlace(action);
    Wait(std::move(action));
}

/// What its sender hadn't seen yet comes on top, be it the user's own or the others'.
void ReceivedActions::TakeWorkspace(const Received& workspace) {
    constexpr int MostBehind = 10'000;
    ForgetOld();
    const auto* text = AllStateactions::Find<std::string>(workspace.values, "Known");
    const auto* behind = AllStateactions::Find<std::int32_t>(workspace.values, "Behind");
    Orders known;
    for (const std::string_view entry : Split(text ? std::string_view(*text) : "", ' ')) {
        const auto [sender, order] = SplitOnce(entry, ':');
        known[std::string(sender)] = ParseInt(order).value_or(0);
    }
    const auto isNews = [&](const Received& action) {
        const auto last = known.find(action.sender);
        return action.act || (text && (last == known.end() || OrderOf(action.values) > last->second));
    };
    std::deque<Received> later;
    std::ranges::copy_if(std::exchange(_history, {}), std::back_inserter(later), isNews);
    std::ranges::copy_if(std::exchange(_waiting, {}), std::back_inserter(later), isNews);
    _bytes = 0;
    for (const Received& action : later)
        _bytes += action.bytes;

    const int lastOwn = text ? known[_program.userId()] : 0;
    _isNews = [isOld = !text, lastOwn, before = workspace.ownBefore](const Own& own) {
        return isOld ? own.number > before : own.number == Unsent || OrderOf(own.values) > lastOwn;
    };
    _program.replay(workspace.key, workspace.values, workspace.sender);
    _awaitsUntil = 0;
    _sender = workspace.sender;
    _missingBehind = behind ? std::clamp(*behind, 0, MostBehind) : 0;
    _waitingBehind = 0;
    _behindUntil = Now() + LongestPause;
    _done = std::move(known);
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

void ReceivedActions::GoOnLater() {
    if (!std::exchange(_isGoingOn, true))
        Runtime::Current().Scene().Routines().Start(GoOn(this));
}

/// Among those behind which nothing else has come.
void ReceivedActions::ForgetEarlierPlace(const Received& later) {
    const ActionScope scope = ActionScope::Of(later.key, later.values);
    for (auto action = _waiting.rbegin(); action != _waiting.rend() && IsPlace(action->key); ++action) {
        if (action->key != later.key || !scope.Covers(ActionScope::Of(action->key, action->values)))
            continue;
        _bytes -= action->bytes;
        _waiting.erase(std::next(action).base());
        return;
    }
}

bool ReceivedActions::HasWaited(double seconds) const {
    return !_waiting.empty() && Now() > _waiting.front().time + seconds;
}

bool ReceivedActions::MustWait() const {
    const bool isIncomplete = _missingBehind > 0 && _waitingBehind == 0 && Now() < _behindUntil;
    return Arriving::IsAnything() || IsAwaitingWorkspace() || isIncomplete;
}

/// Who falls behind the lesson gets the workspace as it is by then, in place of all that waits.
Routine ReceivedActions::GoOn(Handle<ReceivedActions> self) {
    constexpr double Patience = 15, LongestAnswer = 15;
    constexpr auto LongestInFrame = std::chrono::milliseconds(50);
    const auto isHopeless = [self] { return self->HasWaited(Patience + LongestAnswer); };
    bool hasAsked = false;
    while (self && !self->_waiting.empty()) {
        const bool isStuck = self->HasWaited(Patience) && self->MustWait();
        if (!isStuck)
            hasAsked = false;
        else if (!self->IsAwaitingWorkspace() && !std::exchange(hasAsked, true))
            self->OnOutOfStep();
        const auto until = std::chrono::steady_clock::now() + LongestInFrame;
        while (self && !self->_waiting.empty() && (!self->MustWait() || isHopeless()) &&
               std::chrono::steady_clock::now() < until) {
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
    _done[action.sender] = OrderOf(action.values);
    if (action.isBehind && _program.takeBehind(action.key, action.values, action.sender))
        return;
    ForgetOld();
    _history.push_back(action);
    const ActionScope scope = ActionScope::Of(action.key, action.values);
    const int before = action.ownBefore;
    const auto covers = [&](const Own& own) { return own.number > before && own.scope.Covers(scope); };
    if (std::ranges::any_of(_own, covers))
        return;
    _program.replay(action.key, action.values, action.sender);
    const auto isTouched = [scope, before](const Own& own) {
        return own.number > before && !own.scope.IsApartFrom(scope);
    };
    if (!Arriving::IsAnything())
        return DoAgain(isTouched);
    DoFirst([this, isTouched] { DoAgain(isTouched); }); // with what he does until then
}

void ReceivedActions::DoFirst(Action<> act) {
    _waiting.push_front({.key = None, .time = Now(), .act = std::move(act)});
    ++_waitingBehind; // more of them may follow
    GoOnLater();
}

/// With all that he has done on top of it since. Each step finds there what the last one has brought.
void ReceivedActions::DoAgain(const std::function<bool(const Own&)>& isMeant, int from) {
    std::vector<Own> again;
    for (const Own& own : _own) {
        if (isMeant(own) || std::ranges::any_of(again, [&](const Own& earlier) {
                return !own.scope.IsApartFrom(earlier.scope);
            }))
            again.push_back(own);
    }
    for (auto own = again.begin(); own != again.end(); ++own) {
        const auto covers = [own](const Own& later) {
            return later.scope.Covers(own->scope) && !(later.key == own->key && IsStep(own->key));
        };
        if (own->place < from || std::any_of(std::next(own), again.end(), covers))
            continue;
        _program.replay(own->key, own->values, "");
        if (Arriving::IsAnything() && std::next(own) != again.end())
            return DoFirst([this, isMeant, next = own->place + 1] { DoAgain(isMeant, next); });
    }
}

/// What was done without a connection.
void ReceivedActions::SendRest() {
    _isRestWaiting = false;
    for (Own& own : _own) {
        if (own.number == Unsent)
            own.number = _program.send(own.key, own.values).value_or(Unsent);
    }
}

void ReceivedActions::Forget() {
    ForgetIf([](const Received&) { return true; });
}

void ReceivedActions::ForgetReplacedBy(const Received& later) {
    ForgetIf([scope = ActionScope::Of(later.key, later.values)](const Received& action) {
        return scope.Covers(ActionScope::Of(action.key, action.values));
    });
}

void ReceivedActions::ForgetIf(const std::function<bool(const Received&)>& isMeant) {
    const auto isForgotten = [&](const Received& action) { return !action.act && isMeant(action); };
    const auto behind = _waiting.begin() + std::ptrdiff_t(std::min(_waitingBehind, _waiting.size()));
    _waitingBehind -= std::size_t(std::count_if(_waiting.begin(), behind, isForgotten));
    std::erase_if(_waiting, isForgotten);
    _bytes = 0;
    for (const Received& action : _waiting)
        _bytes += action.bytes;
}

void ReceivedActions::AddOwn(int key, const NetValues& values, std::optional<int> number) {
    constexpr std::size_t Most = 5000;
    ActionScope scope = ActionScope::Of(key, values);
    if (scope.changes == 0)
        return;
    ForgetOld();
    if (IsPlace(key))
        std::erase_if(_own, [&](const Own& own) { return own.key == key && scope.Covers(own.scope); });
    if (_own.size() >= Most)
        _own.pop_front();
    _own.push_back({key, values, number.value_or(Unsent), Now(), std::move(scope), _countOfOwn++});
}

/// Only a workspace that is still on its way can lack it.
void ReceivedActions::ForgetOld() {
    const double oldest = Now() - Remembered;
    const int taken = _taken.value_or(0);
    const int earliest = _waiting.empty() ? taken : std::min(taken, _waiting.front().ownBefore);
    std::erase_if(_own, [&](const Own& own) { return own.number <= earliest && own.time < oldest; });
    while (!_history.empty() && _history.front().time < oldest)
        _history.pop_front();
}

void ReceivedActions::Reconnect() {
    for (Own& own : _own)
        own.number = own.number > _taken.value_or(0) ? Unsent : 0;
    _taken.reset();
}

void ReceivedActions::Clear() {
    Forget();
    _own.clear();
    _history.clear();
    _done.clear();
    _taken.reset();
    _isNews = {};
    _isRestWaiting = false;
    _awaitsUntil = 0;
    _missingBehind = 0;
}

void ReceivedActions::AwaitNoWorkspace() {
    _awaitsUntil = 0;
    Then([this] { SendRest(); });
}

bool ReceivedActions::MustFollowRest(int key, const NetValues& values) const {
    return _isRestWaiting && ActionScope::Of(key, values).changes != 0 &&
           std::ranges::count(_own, Unsent, &Own::number) > 0;
}

void ReceivedActions::AwaitWorkspace() {
    _awaitsUntil = Now() + LongestPause;
    _isRestWaiting = true;
    Wait({.key = None, .time = Now(), .act = [this] { SendRest(); }}); // if none comes
}

bool ReceivedActions::IsAwaitingWorkspace() const { return Now() < _awaitsUntil; }

std::string ReceivedActions::Known(int lastOrder) const {
    std::string known = _program.userId() + ":" + std::to_string(lastOrder);
    for (const auto& [sender, order] : _done)
        known += " " + sender + ":" + std::to_string(order);
    return known;
}
