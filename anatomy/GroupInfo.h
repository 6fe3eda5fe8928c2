#pragma once

#include "engine/Math.h"
#include "engine/Record.h"

#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// Body systems that stand together, and where.
struct GroupInfo {
    Engine::Vector3 _Position{0}; // in the world, as is the rotation
    Engine::Quaternion _Rotation{1, 0, 0, 0};
    Engine::Vector3 _Scale{1};
    std::vector<std::string> _SystemIds;
    RECORD(GroupInfo, _Position, _Rotation, _Scale, _SystemIds)
};

} // namespace Brantor::Anatomy
