#pragma once

#include "engine/Event.h"
#include "engine/Routine.h"
#include "multiuser/wire/NetValues.h"

#include <cstddef>
#include <deque>
#include <functional>
#include <map>
#include <optional>

/// Has what comes from the room done one after another: an action waits until all that those before it lead
/// to has arrived. Else it would meet another body than at its sender.
class ReceivedActions : public Engine::Tracked {
public:
    using Replay = std::function<void(int key, const NetValues& values)>;
    explicit ReceivedActions(Replay replay) : _replay(std::move(replay)) {}

    /// What is about people never waits.
    void Take(int key, const NetValues& values);
    /// Something else that comes behind all of this.
    void Then(Engine::Action<> act);
    /// Something has come that replaces what the waiting ones are about, except those of one receiver.
    void Forget(int except = -1);

    // Everybody has to end with the same when two people act at the same moment. The server's order counts.
    /// This user has done something himself: the action of this number on the present connection.
    void AddOwn(int key, int number);
    /// The server has put so many of his before all that comes next.
    void SetTaken(int number) { _taken = number; }
    /// Numbers begin anew.
    void Reconnect();
    /// Others have done things in another order, or some were lost. Comes when there is a pause.
    Engine::Event<> OnOutOfStep;

private:
    struct Received {
        int key;
        NetValues values;
        std::optional<int> ownBefore; // this user's, which came first for all others
        double time;
        std::size_t bytes = 0;
        Engine::Action<> act = {}; // in place of an action
    };
    enum class Order { AsForOthers, Overtaken, Crossed };

    void Wait(Received action);
    static Engine::Routine GoOn(Engine::Handle<ReceivedActions> self);
    static Engine::Routine ComeIntoStep(Engine::Handle<ReceivedActions> self);
    void ForgetEarlierPlace(int key);
    bool HasWaited(double seconds) const; // the first one
    void Do(const Received& action);
    Order OrderOf(const Received& action) const;
    void LoseStep();

    Replay _replay;
    std::deque<Received> _waiting;
    std::size_t _bytes = 0; // of those
    bool _isGoingOn = false, _isOutOfStep = false;

    std::map<int, int> _own;   // the number of the last one of each key
    std::optional<int> _taken; // none by servers that don't tell
    double _lastAction = 0;    // by anybody
};
