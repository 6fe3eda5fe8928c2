#pragma once

#include "engine/Event.h"
#include "engine/Routine.h"
#include "multiuser/bus/ActionScope.h"
#include "multiuser/wire/ActionFrame.h"

#include <cstddef>
#include <deque>
#include <functional>
#include <limits>
#include <map>
#include <optional>
#include <string>
#include <utility>

/// Brings what others do into the order in which the server has passed all of it on, the user's own included.
/// His is here at once, so what the server has put before it comes under it: where both change the same, his
/// stays or is done once more. An action also waits until all that those before lead to has arrived; else it
/// would meet another body than at its sender.
class ReceivedActions : public Engine::Tracked {
public:
    struct Program {
        std::function<std::string()> userId; // this user's
        /// `sender` is empty for what this user has done himself and does once more.
        std::function<void(int key, const NetValues& values, const std::string& sender)> replay;
        /// Belongs to the workspace before it, whatever that has led to is here. False: it is replayed.
        std::function<bool(int key, const NetValues& values, const std::string& sender)> takeBehind;
        /// What couldn't go out at its time. Answers with its number; none while it still can't.
        std::function<std::optional<int>(int key, const NetValues& values)> send;
    };
    explicit ReceivedActions(Program program) : _program(std::move(program)) {}

    /// What is about people never waits.
    void Take(const Wire::ActionFrame& action);
    /// Something else that comes behind all of this.
    void Then(Engine::Action<> act);
    /// What is still waiting isn't to be done any more.
    void Forget();

    /// This user has done something himself: the action of this number on the present connection; none
    /// without one.
    void AddOwn(int key, const NetValues& values, std::optional<int> number);
    /// The server has put so many of his before all that comes next.
    void SetTaken(int number) { _taken = number; }
    /// Numbers begin anew. What the server may not have taken waits for `SendRest`.
    void Reconnect();
    /// Another room, or none.
    void Clear();

    /// The workspace of somebody else is on its way. Until it is here, the others' actions wait for it, but
    /// not for ever.
    void AwaitWorkspace();
    bool IsAwaitingWorkspace() const;
    /// Nobody has one.
    void AwaitNoWorkspace();
    /// While one takes the place of what is here: the user has done something that it lacks, and that leaves
    /// nothing of this action.
    bool IsOutdated(int key, const NetValues& values) const;
    /// Or something that is about the same.
    bool IsWorkedOn(int key, const NetValues& values) const;
    /// What the user does now goes out behind what has been held back until a workspace comes.
    bool MustFollowRest(int key, const NetValues& values) const;
    /// Which of all actions are in the workspace that one has here now, for those who get it. `lastOrder` is
    /// that of this user's.
    std::string Known(int lastOrder) const;

    /// Too much waits, or for too long.
    Engine::Event<> OnOutOfStep;

private:
    static constexpr int Unsent = std::numeric_limits<int>::max();

    struct Received {
        int key;
        NetValues values;
        std::string sender;
        int ownBefore = Unsent; // so many of this user's came first for all others
        double time = 0;
        std::size_t bytes = 0;
        Engine::Action<> act = {}; // in place of an action
        bool isBehind = false;     // a workspace
    };
    struct Own {
        int key;
        NetValues values;
        int number;
        double time;
        ActionScope scope;
        int place = 0; // among all that he has done
    };
    using Orders = std::map<std::string, int, std::less<>>; // by their senders

    void TakeWorkspace(const Received& workspace);
    void Wait(Received action);
    void GoOnLater();
    bool MustWait() const;
    static Engine::Routine GoOn(Engine::Handle<ReceivedActions> self);
    void ForgetEarlierPlace(const Received& later);
    void ForgetReplacedBy(const Received& later);
    void ForgetIf(const std::function<bool(const Received&)>& isMeant);
    bool HasWaited(double seconds) const; // the first one
    void Do(const Received& action);
    void DoAgain(const std::function<bool(const Own&)>& isMeant, int from = 0);
    /// Before all others that wait, once what arrives now is there.
    void DoFirst(Engine::Action<> act);
    void SendRest();
    void ForgetOld();

    Program _program;
    std::deque<Received> _waiting;
    std::size_t _bytes = 0; // of those
    bool _isGoingOn = false;

    std::deque<Own> _own; // that may not have reached everybody
    int _countOfOwn = 0;
    std::deque<Received> _history;           // what others have done in the last seconds
    Orders _done;                            // the last one of each
    std::optional<int> _taken;               // none by servers that don't tell
    double _awaitsUntil = 0;                 // the workspace
    bool _isRestWaiting = false;             // for it
    std::function<bool(const Own&)> _isNews; // which it lacks, until all of it stands

    // Behind a workspace come actions of its sender that belong to it.
    std::string _sender;
    int _missingBehind = 0;
    double _behindUntil = 0;
    std::size_t _waitingBehind = 0; // the first ones of all
};
