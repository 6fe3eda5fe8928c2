#include "service/routes/Guesses.h"

#include <algorithm>

namespace Service {

bool Guesses::MayTry(const std::string& who, const std::string& password) {
    const std::lock_guard lock(_mutex);
    const auto found = _free.find(who);
    const Clock::duration wait = found == _free.end() ? Clock::duration(0) : found->second - Clock::now();
    if (wait <= (Most - 2) * Pause)
        return true;
    const std::string guess = who + '\0' + password;
    if (wait <= (Most - 1) * Pause && _turnedAway.Has(guess, Heard::Persistence) && !_wrong.Has(guess))
        return true;
    _turnedAway.Add(guess);
    return false;
}

void Guesses::Fail(const std::string& who, const std::string& password) {
    const std::lock_guard lock(_mutex);
    const Clock::time_point now = Clock::now();
    std::erase_if(_free, [now](const auto& entry) { return entry.second <= now; });
    Clock::time_point& free = _free[who];
    free = std::max(free, now) + Pause;
    _wrong.Add(who + '\0' + password);
}

} // namespace Service
