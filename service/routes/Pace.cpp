/*
 * Keeps one point in time for each name and works out from its distance how many times are left.
 */
#include "service/routes/Pace.h"

#include <algorithm>

namespace Service {

int Pace::Left(const std::string& who) const {
    const std::lock_guard lock(_mutex);
    const auto found = _free.find(who);
    const Clock::duration wait = found == _free.end()
                                     ? Clock::duration(0)
                                     : std::max(found->second - Clock::now(), Clock::duration(0));
    // Begun pauses count whole: of 11 with 30 s each, a wait of 31 s takes two and leaves 9.
    return _most - int((wait + _pause - Clock::duration(1)) / _pause);
}

void Pace::Use(const std::string& who) {
    const std::lock_guard lock(_mutex);
    const Clock::time_point now = Clock::now();
    std::erase_if(_free, [now](const auto& entry) { return entry.second <= now; });
    Clock::time_point& free = _free[who];
    free = std::max(free, now) + _pause;
}

} // namespace Service
