#pragma once

#include "engine/Routine.h"

#include <exception>
#include <functional>
#include <memory>

namespace Engine {

/// Work beside the frame loop, over its own data only.
class Tasks {
public:
    Tasks();
    /// Lets running work end; what has not begun is dropped, unless it `Must` run.
    ~Tasks();

    enum class At { Leisure, Must };
    /// `ended` comes on the main thread, in a later frame, in the order in which the tasks ended. It gets
    /// what the work threw, or null.
    void Run(std::function<void()> work, std::function<void(std::exception_ptr)> ended, At at = At::Leisure);
    /// For routines: `co_await tasks.Run(work)`. What the work throws is logged.
    Moment Run(std::function<void()> work, At at = At::Leisure);
    /// From within a task: calls `work` with 0 to `count` - 1, several at once in no particular order, and
    /// returns when all are done. What the first failure throws is thrown here.
    void Share(int count, const std::function<void(int)>& work);

    /// From any thread: runs on the main thread, in its next frame.
    void Post(std::function<void()> callback);
    /// Main thread, once a frame.
    void RunPosted();
    bool IsIdle() const;

private:
    struct Pool;
    std::unique_ptr<Pool> _pool;
};

} // namespace Engine
