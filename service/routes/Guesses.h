#pragma once

#include "service/routes/Heard.h"

#include <chrono>
#include <map>
#include <mutex>
#include <string>

namespace Service {

/// Slows down whoever tries out passwords: a few at once, then one in a while, for each account and machine.
/// The last one is kept for a password that was turned away and is still shown a while later, as the
/// account's owner does; so he gets in however many others are tried.
class Guesses {
public:
    /// `who` tries this at which account.
    bool MayTry(const std::string& who, const std::string& password);
    void Fail(const std::string& who, const std::string& password);

private:
    using Clock = std::chrono::steady_clock;
    static constexpr int Most = 11;
    static constexpr std::chrono::seconds Pause{30};

    std::mutex _mutex;
    std::map<std::string, Clock::time_point> _free; // when all of them are back
    Heard _turnedAway, _wrong;
};

} // namespace Service
