#pragma once

#include "engine/Routine.h"

#include <cstdint>
#include <deque>
#include <memory>
#include <vector>

namespace Engine {

/// Advances all started routines, once a frame, in the order in which they began to wait.
class Scheduler {
public:
    Scheduler() = default;
    ~Scheduler();

    /// Runs the first step inside this call.
    Running Start(Routine routine);
    /// The same in two steps, for owners who must know it before it runs.
    Running Prepare(Routine routine);
    void Begin(const Running& prepared);
    /// Whoever begins to wait from here on is due in the next frame at the earliest.
    void BeginFrame(double seconds);
    void Advance();
    /// Wakes those that wait for the end of the frame.
    void EndFrame();
    void StopAll();

private:
    friend struct Wait;
    friend class Running;
    friend class RoutineRun;

    struct Sleeper {
        Wait::Kind kind;
        double wakeAt;
        std::uint64_t since; // the frame in which it began to wait
        std::shared_ptr<RoutineRun> run;
    };

    void Sleep(std::shared_ptr<RoutineRun> run, Wait& wait);
    void Step(const std::shared_ptr<RoutineRun>& run);
    void Finish(RoutineRun& run);
    void WakeReady();
    bool IsDue(const Sleeper& sleeper, bool frameEnds) const;
    void WakeDue(bool frameEnds);

    std::vector<Sleeper> _sleepers;
    std::deque<std::shared_ptr<RoutineRun>> _ready; // what they waited for has ended
    double _time = 0;
    std::uint64_t _frame = 0;
    std::uint64_t _frameEnds = 0;
    int _depth = 0;
    bool _hasStopped = false; // some that may wait
};

} // namespace Engine
