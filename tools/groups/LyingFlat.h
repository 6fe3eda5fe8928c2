#pragma once

#include "engine/Math.h"

/// Of a handle on the floor. It is turned by `yaw` degrees; its own angles would lock each other.
inline Engine::Quaternion LyingFlat(float yaw) {
    return glm::angleAxis(glm::radians(yaw), Engine::Vector3(0, 1, 0)) *
           glm::angleAxis(glm::radians(-90.0f), Engine::Vector3(1, 0, 0));
}
