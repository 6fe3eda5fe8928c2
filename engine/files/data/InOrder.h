#pragma once

#include "engine/Process.h"

#include <algorithm>
#include <condition_variable>
#include <cstddef>
#include <exception>
#include <functional>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>

namespace Engine {

/// What `work` makes of 0 to `count` - 1, in this order. Several threads are a little ahead of whoever asks.
/// They fill the same values again and again, since giving memory back stops all other threads for a moment.
template <class Value> class InOrder {
public:
    using Work = std::function<void(std::size_t part, Value& value)>;

    InOrder(std::size_t count, Work work) : _work(std::move(work)), _count(count) {
        const std::size_t most = std::max(ThreadsForWork(), 1u);
        _slots.resize(std::min(count, most + 1));
        _free = _slots.size();
        for (std::size_t i = 0; i < std::min(count, most); ++i)
            _threads.emplace_back([this] { Fill(); });
    }
    ~InOrder() {
        {
            const std::lock_guard lock(_mutex);
            _isStopped = true;
        }
        _changed.notify_all();
        for (std::thread& thread : _threads)
            thread.join();
    }
    InOrder(const InOrder&) = delete;
    InOrder& operator=(const InOrder&) = delete;

    bool HasMore() const { return _given < _count; }
    /// Stays as it is until the next call. Throws what the work has thrown.
    const Value& Next() {
        std::unique_lock lock(_mutex);
        _free = _given + _slots.size();
        _changed.notify_all();
        Slot& slot = _slots[_given++ % _slots.size()];
        _changed.wait(lock, [&] { return slot.isReady; });
        slot.isReady = false;
        if (slot.failure)
            std::rethrow_exception(slot.failure);
        return slot.value;
    }

private:
    struct Slot {
        Value value;
        std::exception_ptr failure;
        bool isReady = false;
    };

    void Fill() {
        std::unique_lock lock(_mutex);
        while (true) {
            _changed.wait(lock, [this] { return _isStopped || _begun == _count || _begun < _free; });
            if (_isStopped || _begun == _count)
                return;
            const std::size_t part = _begun++;
            Slot& slot = _slots[part % _slots.size()];
            lock.unlock();
            try {
                _work(part, slot.value);
            } catch (...) {
                slot.failure = std::current_exception();
            }
            lock.lock();
            slot.isReady = true;
            _changed.notify_all();
        }
    }

    const Work _work;
    const std::size_t _count;
    std::mutex _mutex;
    std::condition_variable _changed;
    std::vector<Slot> _slots;
    std::size_t _begun = 0, _given = 0;
    std::size_t _free = 0; // parts before this one have a slot
    bool _isStopped = false;
    std::vector<std::thread> _threads;
};

} // namespace Engine
