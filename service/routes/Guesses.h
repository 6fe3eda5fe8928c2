#pragma once

#include "service/Heard.h"
#include "service/routes/Pace.h"

#include <chrono>
#include <string>

namespace Service {

/// Slows down whoever tries out passwords: a few at once, then one in a while, for each account and machine.
/// The last one is kept for a password that was turned away and is still shown a while later, as the
/// account's owner does; so he gets in however many others are tried in haste. Whoever tries them from
/// another address doesn't keep him waiting at all. Behind the same one, somebody as patient as he is may
/// take the last one each time.
class Guesses {
public:
    /// `who` tries this at which account.
    bool MayTry(const std::string& who, const std::string& password);
    void Fail(const std::string& who, const std::string& password);

private:
    Pace _pace{11, std::chrono::seconds(30)};
    Heard _turnedAway, _wrong;
};

} // namespace Service
