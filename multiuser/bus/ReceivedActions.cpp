#include "multiuser/bus/ReceivedActions.h"

#include "engine/Log.h"
#include "engine/Runtime.h"
#include "multiuser/bus/Arriving.h"
#include "multiuser/wire/ActionFrame.h"

#include <algorithm>
#include <chrono>
#include <utility>

using namespace Engine;

namespace {

int ReceiverOf(int key) { return key / Wire::KeysPerReceiver; }

/// A whole workspace or volume, in place of what is shown and still arriving.
bool ReplacesAll(int key) {
    return key == Wire::SetSceneData * Wire::KeysPerReceiver ||
           ReceiverOf(key) == Wire::SetChangedPartStateData || ReceiverOf(key) == Wire::SetLoadDicomFile ||
           ReceiverOf(key) == Wire::SetLoadDicomScene;
}

/// It says where something stands now, so of several the last one alone counts.
bool IsPlace(int key) {
    switch (ReceiverOf(key)) {
    case Wire::SetBodyPosition:
    case Wire::SetBodyRotation:
    case Wire::SetBodyScale:
    case Wire::SetZoom:
    case Wire::SetMoveProbe:
    case Wire::SetDicomDrag:
        return true;
    default:
        return false;
    }
}

/// It does the same wherever the model stands, and leaves it there.
bool IsFreeOfPlaces(int key) {
    switch (ReceiverOf(key)) {
    case Wire::SetSystem:
    case Wire::SetGender:
    case Wire::SetMuscleLevel:
    case Wire::SetOutline:
    case Wire::SetSelect:
    case Wire::SetDeSelect:
    case Wire::SetMultiSelect:
    case Wire::SetMultiselectPart:
    case Wire::SetHideSelected:
    case Wire::SetFade:
    case Wire::SetFadeOther:
    case Wire::SetFeatures:
    case Wire::SetMapSelect:
        return true;
    default:
        return false;
    }
}

/// They lead to the same in either order.
bool AreIndependent(int key, int other) {
    return (IsPlace(key) && (IsPlace(other) || IsFreeOfPlaces(other))) ||
           (IsPlace(other) && IsFreeOfPlaces(key));
}

} // namespace

void ReceivedActions::Take(int key, const NetValues& values) {
    Received action{key, values, _taken, Runtime::Current().Time()};
    if (Wire::IsAboutPeople(key))
        return _replay(key, values);
    if (ReplacesAll(key) || (_waiting.empty() && !Arriving::IsAnything()))
        return Do(action);
    const Result<std::string> message = Wire::ToMessage({.key = key, .values = values});
    action.bytes = message ? message->size() : 0;
    if (_bytes + action.bytes > Wire::LargestFrame) {
        Log::Warning("The room sent more than can wait");
        return LoseStep();
    }
    _bytes += action.bytes;
    if (IsPlace(key))
        ForgetEarlierPlace(key);
    Wait(std::move(action));
}

void ReceivedActions::Then(Action<> act) {
    if (_waiting.empty() && !Arriving::IsAnything())
        return act();
    constexpr int None = -1;
    Wait({.key = None, .time = Runtime::Current().Time(), .act = std::move(act)});
}

void ReceivedActions::Wait(Received action) {
    _waiting.push_back(std::move(action));
    if (!std::exchange(_isGoingOn, true))
        Runtime::Current().Scene().Routines().Start(GoOn(this));
}

/// Among those behind which nothing else has come.
void ReceivedActions::ForgetEarlierPlace(int key) {
    for (auto action = _waiting.rbegin(); action != _waiting.rend() && IsPlace(action->key); ++action) {
        if (action->key != key)
            continue;
        _bytes -= action->bytes;
        _waiting.erase(std::next(action).base());
        return;
    }
}

bool ReceivedActions::HasWaited(double seconds) const {
    return !_waiting.empty() && Runtime::Current().Time() > _waiting.front().time + seconds;
}

/// Who falls behind the lesson gets the workspace as it is by then, in place of all that waits.
Routine ReceivedActions::GoOn(Handle<ReceivedActions> self) {
    constexpr double Patience = 15, LongestAnswer = 15;
    constexpr auto LongestInFrame = std::chrono::milliseconds(50);
    const auto isHopeless = [self] { return self->HasWaited(Patience + LongestAnswer); };
    bool hasAsked = false;
    while (self && !self->_waiting.empty()) {
        if (!self->HasWaited(Patience))
            hasAsked = false;
        else if (!std::exchange(hasAsked, true))
            self->OnOutOfStep();
        const auto until = std::chrono::steady_clock::now() + LongestInFrame;
        while (self && !self->_waiting.empty() && (!Arriving::IsAnything() || isHopeless()) &&
               std::chrono::steady_clock::now() < until) {
            const Received next = std::move(self->_waiting.front());
            self->_waiting.pop_front();
            self->_bytes -= next.bytes;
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
    _lastAction = Runtime::Current().Time();
    const Order order = OrderOf(action);
    if (order == Order::Crossed)
        LoseStep();
    if (order != Order::Overtaken)
        _replay(action.key, action.values);
}

ReceivedActions::Order ReceivedActions::OrderOf(const Received& action) const {
    if (!action.ownBefore)
        return Order::AsForOthers;
    const auto comesBefore = [&](const auto& own) { return own.second > *action.ownBefore; };
    const auto same = _own.find(action.key);
    if (IsPlace(action.key) && same != _own.end() && comesBefore(*same))
        return Order::Overtaken;
    const bool isCrossed = std::ranges::any_of(
        _own, [&](const auto& own) { return comesBefore(own) && !AreIndependent(action.key, own.first); });
    return isCrossed ? Order::Crossed : Order::AsForOthers;
}

void ReceivedActions::LoseStep() {
    if (!std::exchange(_isOutOfStep, true))
        Runtime::Current().Scene().Routines().Start(ComeIntoStep(this));
}

/// A workspace that is shared while people act would be crossed by what they do.
Routine ReceivedActions::ComeIntoStep(Handle<ReceivedActions> self) {
    constexpr double Pause = 0.5, Longest = 5;
    const double latest = Runtime::Current().Time() + Longest;
    co_await Until([self, latest] {
        const double now = Runtime::Current().Time();
        return !self || now > latest || (!Arriving::IsAnything() && now > self->_lastAction + Pause);
    });
    if (!self)
        co_return;
    self->_isOutOfStep = false;
    self->OnOutOfStep();
}

void ReceivedActions::Forget(int except) {
    std::erase_if(_waiting, [except](const Received& action) {
        return !action.act && ReceiverOf(action.key) != except;
    });
    _bytes = 0;
    for (const Received& action : _waiting)
        _bytes += action.bytes;
}

void ReceivedActions::AddOwn(int key, int number) {
    if (Wire::IsAboutPeople(key))
        return;
    _own[key] = number;
    _lastAction = Runtime::Current().Time();
}

void ReceivedActions::Reconnect() {
    _own.clear();
    _taken.reset();
}
