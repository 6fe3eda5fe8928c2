/*
 * Queues work for one background thread, which the first call starts. Callers push under the
 * mutex, and the thread empties the queue from a repeating timer, so a piece may wait about 50
 * milliseconds before its turn. A call made on that thread itself empties the queue before it
 * returns.
 */
#include "engine/browser/BesideFrames.h"

#include <emscripten/eventloop.h>
#include <pthread.h>

#include <deque>
#include <mutex>
#include <utility>

namespace Engine {

namespace {

std::mutex mutex;
std::deque<std::function<void()>> waiting;
bool hasBegun = false;
thread_local bool isHere = false;

void DoWaiting(void* = nullptr) {
    for (;;) {
        std::function<void()> next;
        {
            const std::lock_guard lock(mutex);
            if (waiting.empty())
                return;
            next = std::move(waiting.front());
            waiting.pop_front();
        }
        // Runs after the lock is released, so that the work may itself call `DoBesideFrames`
        // without a deadlock.
        next();
    }
}

void* Live(void*) {
    constexpr double BetweenLooks = 50; // milliseconds
    isHere = true;
    DoWaiting();
    emscripten_set_interval(DoWaiting, BetweenLooks, nullptr); // which keeps the thread alive
    return nullptr;
}

} // namespace

void DoBesideFrames(std::function<void()> work) {
    {
        const std::lock_guard lock(mutex);
        waiting.push_back(std::move(work));
        if (!std::exchange(hasBegun, true)) {
            pthread_t thread;
            pthread_create(&thread, nullptr, Live, nullptr);
            pthread_detach(thread);
        }
    }
    if (isHere)
        DoWaiting();
}

} // namespace Engine
