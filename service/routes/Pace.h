#pragma once

#include <chrono>
#include <map>
#include <mutex>
#include <string>

namespace Service {

/// So many times at once, then one more after each pause; for each who does it by himself.
class Pace {
public:
    using Clock = std::chrono::steady_clock;
    Pace(int most, Clock::duration pause) : _most(most), _pause(pause) {}

    /// How many times he may still do it now.
    int Left(const std::string& who) const;
    void Use(const std::string& who);

private:
    int _most;
    Clock::duration _pause;
    mutable std::mutex _mutex;
    std::map<std::string, Clock::time_point> _free; // when all of them are back
};

} // namespace Service
