#pragma once

#include <algorithm>
#include <cstddef>
#include <deque>
#include <functional>
#include <future>
#include <thread>
#include <utility>

namespace Engine {

/// What `work` makes of 0 to `count` - 1, in this order. Several threads are a little ahead of whoever asks.
template <class Value> class InOrder {
public:
    InOrder(std::size_t count, std::function<Value(std::size_t)> work)
        : _work(std::move(work)), _count(count) {
        const std::size_t ahead = std::max(std::thread::hardware_concurrency(), 1u) + 1;
        while (_running.size() < ahead && _begun < _count)
            Begin();
    }

    bool HasMore() const { return !_running.empty(); }
    /// Throws what the work has thrown.
    Value Next() {
        std::future<Value> next = std::move(_running.front());
        _running.pop_front();
        if (_begun < _count)
            Begin();
        return next.get();
    }

private:
    void Begin() { _running.push_back(std::async(std::launch::async, std::cref(_work), _begun++)); }

    const std::function<Value(std::size_t)> _work;
    const std::size_t _count;
    std::size_t _begun = 0;
    std::deque<std::future<Value>> _running; // waits for them at the end
};

} // namespace Engine
