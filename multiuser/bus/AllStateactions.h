#pragma once

#include "multiuser/bus/NetValues.h"

#include <functional>
#include <vector>

/// The receivers of room actions. Number i replays the keys from i * 100 to i * 100 + 99.
class AllStateactions {
public:
    using SetNetAction = std::function<void(const NetValues&)>;
    static std::vector<SetNetAction>& ONetList();
};
