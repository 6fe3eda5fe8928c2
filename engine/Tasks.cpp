/*
 * Runs work on background threads and brings its end back to the thread that calls `RunPosted`.
 * `Run` queues a task, a pool thread takes it out of `waiting`, and afterwards a callback with the
 * exception, if one was thrown, stays in `posted` until `RunPosted` calls it. `Share` splits a
 * counted loop between the caller and helpers from the same pool, and returns or throws once
 * nobody works on it any more. The pool's mutex guards both queues and the counters, and is
 * released while work or callbacks run.
 */
#include "engine/Tasks.h"

#include "engine/Cause.h"
#include "engine/Log.h"
#include "engine/Process.h"

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include <vector>

namespace Engine {

struct Tasks::Pool {
    struct Task {
        std::function<void()> work;
        std::function<void(std::exception_ptr)> ended;
        At at;
    };

    void Work();

    std::mutex mutex;
    std::condition_variable somethingToDo;
    std::deque<Task> waiting;
    std::vector<std::function<void()>> posted;
    std::vector<std::thread> threads; // made as they are needed
    std::size_t idleThreads = 0;
    std::size_t running = 0;
    bool closing = false;
};

void Tasks::Pool::Work() {
    std::unique_lock lock(mutex);
    while (true) {
        ++idleThreads;
        somethingToDo.wait(lock, [this] { return closing || !waiting.empty(); });
        --idleThreads;
        // The wait ends with nothing queued only when the pool is closing, so a thread leaves no
        // sooner than the queue is empty.
        if (waiting.empty())
            return;
        Task task = std::move(waiting.front());
        waiting.pop_front();
        ++running;
        lock.unlock();

        std::exception_ptr thrown;
        try {
            task.work();
        } catch (...) {
            thrown = std::current_exception();
        }
        task.work = nullptr; // its data goes before the main thread hears of the end

        lock.lock();
        --running;
        if (closing && thrown) // nobody will be told any more
            Log::Exception(thrown, "A background task failed at the end");
        // Posted under the same lock that lowers `running`, so `IsIdle` can't miss a task between
        // the two.
        posted.push_back([ended = std::move(task.ended), thrown = std::move(thrown)] {
            if (ended)
                ended(thrown);
            else if (thrown)
                Log::Exception(thrown, "A background task failed");
        });
    }
}

namespace {

/// One piece of work after another, for whoever has time.
class SharedWork {
public:
    SharedWork(int count, const std::function<void(int)>& work) : _count(count), _work(work) {}

    void Help() {
        {
            const std::lock_guard lock(_mutex);
            if (_next >= _count) // and its owner may be gone
                return;
            // Counted under the lock that `WaitForHelpers` takes, so the owner of `_work` can't
            // leave between the check above and the first call.
            ++_helpers;
        }
        try {
            for (int i = _next++; i < _count; i = _next++)
                _work(i);
        } catch (...) {
            const std::lock_guard lock(_mutex);
            if (!_thrown)
                _thrown = std::current_exception();
            // Lets the others finish the item in hand and take no further one. Only the first
            // exception is kept for the owner.
            _next = _count;
        }
        const std::lock_guard lock(_mutex);
        if (--_helpers == 0)
            _ended.notify_all();
    }
    void WaitForHelpers() {
        std::unique_lock lock(_mutex);
        _ended.wait(lock, [this] { return _helpers == 0; });
        if (_thrown)
            std::rethrow_exception(_thrown);
    }

private:
    const int _count;
    const std::function<void(int)>& _work; // its owner waits for those who help
    std::atomic<int> _next = 0;
    std::mutex _mutex;
    std::condition_variable _ended;
    int _helpers = 0;
    std::exception_ptr _thrown;
};

std::size_t MostThreads() {
    static const std::size_t most = std::max(2u, ThreadsForWork());
    return most;
}

} // namespace

Tasks::Tasks() : _pool(std::make_unique<Pool>()) {}

Tasks::~Tasks() {
    {
        const std::lock_guard lock(_pool->mutex);
        _pool->closing = true;
        // Tasks at leisure are dropped without their end being told; the others still run before
        // the threads are joined.
        std::erase_if(_pool->waiting, [](const Pool::Task& task) { return task.at == At::Leisure; });
    }
    _pool->somethingToDo.notify_all();
    for (std::thread& thread : _pool->threads)
        thread.join();
}

void Tasks::Run(std::function<void()> work, std::function<void(std::exception_ptr)> ended, At at) {
    if (ended)
        ended = Cause::Kept(std::move(ended));
    {
        const std::lock_guard lock(_pool->mutex);
        if (_pool->closing && at == At::Leisure)
            return;
        _pool->waiting.push_back({std::move(work), std::move(ended), at});
        // A thread counts as idle until it has really woken. With one idle and two tasks queued, 1
        // < 2 starts another thread, up to the limit.
        if (!_pool->closing && _pool->idleThreads < _pool->waiting.size() &&
            _pool->threads.size() < MostThreads())
            _pool->threads.emplace_back([pool = _pool.get()] { pool->Work(); });
    }
    _pool->somethingToDo.notify_one();
}

Moment Tasks::Run(std::function<void()> work, At at) {
    const Moment over;
    Run(
        std::move(work),
        [over](std::exception_ptr thrown) {
            if (thrown)
                Log::Exception(thrown, "A background task failed");
            over.Happen();
        },
        at);
    return over;
}

void Tasks::Share(int count, const std::function<void(int)>& work) {
    const auto shared = std::make_shared<SharedWork>(count, work);
    // The caller is one of the workers: for 10 items and a limit of 4, three helpers are queued.
    // It doesn't wait for a helper that hasn't begun, so a call from a pool thread comes to its
    // end even if all other threads are busy.
    for (int helper = 1; helper < std::min(count, int(MostThreads())); ++helper)
        Run([shared] { shared->Help(); }, {});
    shared->Help();
    shared->WaitForHelpers();
}

void Tasks::Post(std::function<void()> callback) {
    const std::lock_guard lock(_pool->mutex);
    _pool->posted.push_back(std::move(callback));
}

void Tasks::RunPosted() {
    std::vector<std::function<void()>> callbacks;
    {
        const std::lock_guard lock(_pool->mutex);
        // Taken out first, so that callbacks may call `Post` or `Run` without locking the mutex
        // twice; what they post comes with the next call.
        callbacks.swap(_pool->posted);
    }
    for (const std::function<void()>& callback : callbacks) {
        try {
            callback();
        } catch (...) {
            Log::Exception("What follows a background task failed");
        }
    }
}

bool Tasks::IsIdle() const {
    const std::lock_guard lock(_pool->mutex);
    return _pool->waiting.empty() && _pool->running == 0 && _pool->posted.empty();
}

} // namespace Engine
