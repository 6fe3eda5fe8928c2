/*
 * Rations tries by a pace that `Fail` alone uses up; `MayTry` takes nothing from it.
 */
#include "service/routes/Guesses.h"

namespace Service {

bool Guesses::MayTry(const std::string& who, const std::string& password) {
    const int left = _pace.Left(who);
    if (left > 1)
        return true;
    // The zero byte keeps "ab" with "c" apart from "a" with "bc".
    const std::string guess = who + '\0' + password;
    if (left == 1 && _turnedAway.Has(guess, Heard::Persistence) && !_wrong.Has(guess))
        return true;
    _turnedAway.Add(guess);
    return false;
}

void Guesses::Fail(const std::string& who, const std::string& password) {
    _pace.Use(who);
    _wrong.Add(who + '\0' + password);
}

} // namespace Service
