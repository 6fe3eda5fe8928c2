#pragma once

#include "multiuser/wire/NetValues.h"

#include <cstddef>
#include <utility>
#include <vector>

/// What the others in the room do while something that they change is still on its way to this user.
class HeldActions {
public:
    /// Rights, microphones, avatars and the like can't wait.
    static bool IsAboutPeople(int key);

    /// As much as a lesson brings meanwhile; the rest is lost.
    void Hold(int key, const NetValues& values);
    /// All but those of one receiver.
    void Forget(int except = -1);
    /// In their order, as if each came now.
    void Replay();

private:
    std::vector<std::pair<int, NetValues>> _actions;
    std::size_t _bytes = 0;
};
