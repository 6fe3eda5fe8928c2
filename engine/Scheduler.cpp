/*
 * Resumes coroutines across frames, one step at a time. `Start` runs a routine up to its first
 * wait, which either files its run in `_sleepers` or appends it to the waiters of another run.
 * `Advance` and `EndFrame` look through the sleepers and step those that are due, while `Finish`
 * moves the waiters of an ended run to `_ready`, which `WakeReady` drains. `BeginFrame` has to
 * come before `Advance`, since an ordinary sleeper is due only once the frame counter has passed
 * the value it noted.
 */
#include "engine/Scheduler.h"

#include "engine/Cause.h"
#include "engine/Log.h"

namespace Engine {

/// One started routine with everything that it waits for inside itself.
class RoutineRun : public std::enable_shared_from_this<RoutineRun> {
public:
    RoutineRun(Scheduler& scheduler, Routine routine) : scheduler(&scheduler), root(std::move(routine)) {
        if (root) {
            root._frame.promise().run = this;
            top = root._frame;
        }
    }

    bool RootIsDone() const { return !root || root._frame.done(); }
    /// The condition may end this run, and then neither may go before it has answered.
    bool MeetsCondition() {
        const std::shared_ptr<RoutineRun> self = shared_from_this();
        // Moved out for the call, because a condition that stops its own run makes `Finish` clear
        // the member, which would destroy the function while it runs.
        std::function<bool()> asked = std::move(condition);
        const Cause::Scope scope(cause);
        const bool isMet = asked();
        if (!ended)
            condition = std::move(asked);
        return isMet;
    }

    Scheduler* scheduler;
    Routine root;
    std::coroutine_handle<Routine::promise_type> top; // the innermost, the one to resume
    std::function<bool()> condition;
    std::vector<std::shared_ptr<RoutineRun>> waiters;
    const Cause::Ref cause = Cause::Present(); // of whoever has started it
    bool ended = false;
    bool stepping = false;
    bool stopped = false;
};

// Nests a routine in the run of the one that awaits it and resumes it at once, within the same
// step. If A awaits B, `top` goes from A to B, and back to A when B ends, so the scheduler can
// always resume the innermost one.
std::coroutine_handle<> Routine::await_suspend(std::coroutine_handle<promise_type> waiting) {
    RoutineRun* run = waiting.promise().run;
    if (run->stopped)
        return std::noop_coroutine();
    _frame.promise().waiting = waiting;
    if (!_frame.promise().name)
        _frame.promise().name = waiting.promise().name;
    _frame.promise().run = run;
    run->top = _frame;
    return _frame;
}

std::coroutine_handle<>
Routine::promise_type::Final::await_suspend(std::coroutine_handle<promise_type> ended) const noexcept {
    const auto waiting = ended.promise().waiting;
    if (!waiting)
        return std::noop_coroutine();
    RoutineRun* run = ended.promise().run;
    run->top = waiting;
    // One that was stopped from inside takes no further step.
    return run->stopped ? std::noop_coroutine() : std::coroutine_handle<>(waiting);
}

// The exception goes no further than the log. The routine then counts as ended, and one that
// awaits it goes on.
void Routine::promise_type::unhandled_exception() const {
    Log::Exception(std::string(name ? name : "A routine") + " ended early");
}

void Wait::await_suspend(std::coroutine_handle<Routine::promise_type> waiting) {
    RoutineRun* run = waiting.promise().run;
    run->scheduler->Sleep(run->shared_from_this(), *this);
}

bool Running::HasEnded() const { return !_run || _run->ended || _run->stopped; }

void Running::Stop() const {
    if (HasEnded())
        return;
    const std::shared_ptr<RoutineRun> run = _run; // this reference may lie inside the routine
    run->stopped = true;
    run->scheduler->_hasStopped = true;
    // A frame can't be destroyed while it executes, so a run stopped inside its own step is
    // finished by `Step` once control is back there.
    if (!run->stepping)
        run->scheduler->Finish(*run);
}

Scheduler::~Scheduler() { StopAll(); }

void Scheduler::StopAll() {
    for (const Sleeper& sleeper : std::exchange(_sleepers, {})) {
        if (sleeper.run)
            Finish(*sleeper.run);
    }
    while (!_ready.empty()) { // who waited for them
        const std::shared_ptr<RoutineRun> run = std::move(_ready.front());
        _ready.pop_front();
        Finish(*run);
    }
}

Running Scheduler::Start(Routine routine) {
    const Running running = Prepare(std::move(routine));
    Begin(running);
    return running;
}

Running Scheduler::Prepare(Routine routine) {
    return Running(std::make_shared<RoutineRun>(*this, std::move(routine)));
}

void Scheduler::Begin(const Running& prepared) {
    Step(std::shared_ptr<RoutineRun>(prepared._run));
    // Inside another step the ready ones are left to the outermost caller, which keeps steps from
    // nesting deeper.
    if (_depth == 0)
        WakeReady();
}

void Scheduler::BeginFrame(double seconds) {
    _time += seconds;
    ++_frame;
}

void Scheduler::Advance() {
    WakeReady();
    WakeDue(false);
}

void Scheduler::EndFrame() {
    ++_frameEnds;
    WakeDue(true);
}

void Scheduler::Sleep(std::shared_ptr<RoutineRun> run, Wait& wait) {
    if (wait.kind == Wait::Kind::Other) {
        wait.other._run->waiters.push_back(std::move(run));
        return;
    }
    run->condition = std::move(wait.condition);
    const bool frameEnd = wait.kind == Wait::Kind::FrameEnd;
    // `since` comes from the counter that the wait is measured by. Who begins to wait in frame 7
    // notes 7 and is passed over until the counter shows 8, even if `Advance` is still to come in
    // frame 7.
    _sleepers.push_back(
        {wait.kind, _time + double(wait.seconds), frameEnd ? _frameEnds : _frame, std::move(run)});
}

void Scheduler::Step(const std::shared_ptr<RoutineRun>& run) {
    if (run->ended)
        return;
    if (!run->RootIsDone() && !run->stopped) {
        const Cause::Scope scope(run->cause);
        run->stepping = true;
        ++_depth;
        run->top.resume();
        --_depth;
        run->stepping = false;
    }
    if (run->stopped || run->RootIsDone())
        Finish(*run);
}

void Scheduler::Finish(RoutineRun& run) {
    if (run.ended)
        return;
    // Set first, so that a further `Finish` for the same run, as from a destructor of its frames,
    // does nothing.
    run.ended = true;
    const Routine frames = std::move(run.root); // freed last: destructors may start or stop other routines
    run.condition = nullptr;
    for (auto& waiter : run.waiters)
        _ready.push_back(std::move(waiter));
    run.waiters.clear();
}

void Scheduler::WakeReady() {
    while (!_ready.empty()) {
        const std::shared_ptr<RoutineRun> run = std::move(_ready.front());
        _ready.pop_front();
        Step(run);
    }
}

bool Scheduler::IsDue(const Sleeper& sleeper, bool frameEnds) const {
    constexpr double Rounding = 1e-6; // sixty sixtieths are a second
    switch (sleeper.kind) {
    case Wait::Kind::FrameEnd:
        return frameEnds && sleeper.since < _frameEnds;
    case Wait::Kind::Frame:
        return !frameEnds && sleeper.since < _frame;
    case Wait::Kind::Seconds:
        return !frameEnds && sleeper.since < _frame && _time + Rounding >= sleeper.wakeAt;
    case Wait::Kind::Condition:
        // `Finish` has emptied the condition of an ended run, and calling an empty function would
        // throw.
        return !frameEnds && sleeper.since < _frame && !sleeper.run->ended && sleeper.run->MeetsCondition();
    case Wait::Kind::Other:
        break;
    }
    return false;
}

void Scheduler::WakeDue(bool frameEnds) {
    const std::size_t count = _sleepers.size(); // those that begin to wait meanwhile come next time
    for (std::size_t i = 0; i < count; ++i) {
        bool due = false;
        try {
            due = IsDue(_sleepers[i], frameEnds);
        } catch (...) {
            Log::Exception("A condition that a routine waits for failed");
            const std::shared_ptr<RoutineRun> run = std::move(_sleepers[i].run);
            Finish(*run);
            WakeReady();
        }
        if (!due)
            continue;
        // Leaves an empty slot, so the other indices hold until the sweep below. If the second of
        // three wakes and waits again, it becomes the fourth entry, beyond `count`.
        const std::shared_ptr<RoutineRun> run = std::move(_sleepers[i].run);
        Step(run);
        WakeReady();
    }
    const bool haveStopped = std::exchange(_hasStopped, false);
    std::erase_if(_sleepers, [=](const Sleeper& sleeper) {
        return !sleeper.run || (haveStopped && sleeper.run->ended);
    });
}

} // namespace Engine
