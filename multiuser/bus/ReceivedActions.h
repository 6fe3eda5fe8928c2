#pragma once

#include "engine/Event.h"
#include "engine/Routine.h"
#include "multiuser/bus/ActionScope.h"
#include "multiuser/wire/ActionFrame.h"
#include "multiuser/wire/RoomMessages.h"

#include <cstddef>
#include <deque>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <utility>

/// Brings what others do into the order in which the server has passed all of it on, the user's own included.
/// His is here at once, so what the server has put before it comes under it: where both change the same, his
/// stays or is done once more. An action also waits until all that those before lead to has arrived; else it
/// would meet another body than at its sender.
///
/// Everybody's actions are numbered for as long as the room is there. By these numbers alone it is known what
/// the server has taken, what a workspace has in it, and what somebody has missed who was away.
class ReceivedActions : public Engine::Tracked {
public:
    struct Program {
        std::function<std::string()> userId; // this user's
        /// `sender` is empty for what this user has done himself and does once more.
        std::function<void(int key, const NetValues& values, const std::string& sender)> replay;
        /// Belongs to the workspace before it, whatever that has led to is here. False: it is replayed.
        std::function<bool(int key, const NetValues& values, const std::string& sender)> takeBehind;
        /// Belongs to one that he doesn't need: he has another answer.
        std::function<void(int key, const NetValues& values)> leaveOut;
        /// To all others. False while nobody hears this user.
        std::function<bool(int key, const NetValues& values, int number)> send;
        /// What he has done without a connection goes out only then.
        std::function<bool()> mayAct;
    };
    explicit ReceivedActions(Program program) : _program(std::move(program)) {}

    static bool IsWorkspace(int key);

    /// What is about people never waits.
    void Take(const Wire::ActionFrame& action);
    /// Something else that comes behind all of this.
    void Then(Engine::Action<> act);
    /// What is still waiting isn't to be done any more.
    void Forget();

    /// This user has done something himself. All others hear of it now, or when he is back.
    void Act(int key, const NetValues& values);
    /// He has opened another workspace, which all others shall get.
    void OpenWorkspace() { _workspace = ++_last; }
    /// They get it now, under this number.
    int CountWorkspace() {
        _hasLostWorkspace = false;
        return _workspace = _sent = ++_last;
    }
    /// The server has put his actions up to this one before all that comes next.
    void SetTaken(int number) { _taken = number; }
    /// Into another room, or none.
    void Enter(const Wire::Passed& passed = {});
    /// What the room hasn't got waits for `SendRest`.
    void Return(const Wire::Passed& passed);
    /// Others have done nothing that hasn't come here, and this user nothing in vain.
    bool HasAll(const Wire::Passed& passed) const;
    /// It can't go out any more.
    bool HasActedInVain() const;
    /// When this user came back, the room hadn't got the workspace that he had last shown to all, nor since.
    bool HasLostWorkspace() const { return _hasLostWorkspace; }
    /// What was done without a connection.
    void SendRest();

    /// The workspace of somebody else is to come, and the first answer counts. Until it is here, the others'
    /// actions wait for it, but not for ever.
    void AwaitWorkspace();
    /// Until all that it leads to is here.
    bool IsAwaitingWorkspace() const { return IsAnswerAwaited() || _isNews; }
    /// Also when nothing waits for it any more.
    bool LacksWorkspace() const { return _lacksWorkspace; }
    /// Nobody has one.
    void AwaitNoWorkspace();
    /// While one takes the place of what is here: the user has done something that it lacks, and that leaves
    /// nothing of this action.
    bool IsOutdated(int key, const NetValues& values) const;
    /// Or something that is about the same.
    bool IsWorkedOn(int key, const NetValues& values) const;
    /// Or just this action, whatever other values it had.
    bool IsNews(int key, const NetValues& values) const;
    /// Which of all actions are in the workspace that one has here now, for those who get it.
    std::string Known() const;

    /// Too much waits, or for too long.
    Engine::Event<> OnOutOfStep;

private:
    struct Received {
        int key;
        NetValues values;
        std::string sender;
        int number = 0;
        int ownBefore = 0; // this user's up to this one came first for all others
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
    };
    using Numbers = std::map<std::string, int>; // by their senders

    bool IsWanted(const Wire::ActionFrame& answer);
    void TakeWorkspace(const Received& workspace);
    void Wait(Received action);
    void GoOnLater();
    bool IsAnswerAwaited() const;
    bool MustWait() const;
    static Engine::Routine GoOn(Engine::Handle<ReceivedActions> self);
    void ForgetEarlierPlace(const Received& later);
    void ForgetReplacedBy(const Received& later);
    bool HasWaited(double seconds) const; // the first one
    void Do(const Received& action);
    void NoteDone(const Received& action);
    void DoAgain(const std::function<bool(const Own&)>& isMeant, int from = 0);
    /// Before all others that wait, once what arrives now is there.
    void DoFirst(Engine::Action<> act);
    void ForgetUnsent();
    void ForgetOld();

    Program _program;
    std::deque<Received> _waiting;
    std::size_t _bytes = 0; // of those
    bool _isGoingOn = false;

    std::deque<Own> _own;                     // that may not have reached everybody
    int _last = 0, _sent = 0, _workspace = 0; // his numbers: of all, gone out, and of `CountWorkspace`
    bool _hasLostWorkspace = false;
    std::optional<int> _taken;     // none until the server tells it
    std::deque<Received> _history; // what others have done in the last seconds
    Numbers _done;                 // the last one of each
    bool _lacksWorkspace = false;
    std::string _answering; // who tells it; empty: nobody so far
    Numbers _unwanted; // by their senders, how many actions belong to workspaces that nobody has asked for
    double _awaitsUntil = 0;                 // it
    bool _isRestWaiting = false;             // for it
    std::function<bool(const Own&)> _isNews; // which it lacks, until all of it stands

    // Behind a workspace come actions of its sender that belong to it.
    std::string _sender;
    int _missingBehind = 0;
    double _behindUntil = 0;
    std::size_t _waitingBehind = 0; // the first ones of all
};
