#pragma once

#include <algorithm>
#include <cstddef>
#include <functional>
#include <mutex>

namespace Content {

/// Tells how far a piece of work is, in hundredths of the whole, from any thread.
class Progress {
public:
    using Listener = std::function<void(float)>;

    /// The piece goes from `begin` to `end`.
    Progress(float begin, float end, std::size_t steps, const Listener& onProgress)
        : _begin(begin), _end(end), _steps(std::max<std::size_t>(steps, 1)), _onProgress(onProgress) {}

    void Add(std::size_t steps) {
        const std::lock_guard lock(_mutex);
        _done += steps;
        const float share = _begin + (_end - _begin) * float(_done) / float(_steps);
        if (share < _told + 0.01f && _done < _steps)
            return;
        _told = share;
        _onProgress(share);
    }

private:
    const float _begin, _end;
    const std::size_t _steps;
    const Listener& _onProgress;
    std::mutex _mutex;
    std::size_t _done = 0;
    float _told = 0;
};

} // namespace Content
