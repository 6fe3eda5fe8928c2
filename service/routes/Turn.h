#pragma once

#include <condition_variable>
#include <functional>
#include <string>

namespace Service {

/// Whoever holds his turn may hash a password. That takes 16 MB for a moment, so a few do it at a time, one
/// for each account. The others wait, in an order that is fair to all machines, and never with so many
/// connections that none are left for other questions.
class Turn {
public:
    enum class Asker {
        Known, // has an account, or has been asking for a while
        Stranger
    };
    /// Returns when it has come, or when too many are before him. `address` is his machine's. Who doesn't
    /// wait any more, as `isAwaited` tells on any thread, keeps no place.
    Turn(std::string email, std::string address, Asker asker, std::function<bool()> isAwaited);
    ~Turn();
    Turn(const Turn&) = delete;
    Turn& operator=(const Turn&) = delete;
    bool HasCome() const { return _state == State::HasCome; }

private:
    struct Line;
    static Line& TheLine();
    enum class State { Waits, HasCome, IsTurnedAway };

    std::string _email, _address;
    Asker _asker;
    std::function<bool()> _isAwaited;
    long _place = 0; // the lowest is next
    State _state = State::Waits;
    std::condition_variable _isCalled;
};

} // namespace Service
