#pragma once

#include "engine/Math.h"
#include "engine/picking/Ray.h"

namespace Engine {

/// Where something is and how it is turned; its z axis points ahead.
struct Pose {
    Vector3 position{0};
    Quaternion rotation{1, 0, 0, 0};

    Ray Ahead() const { return {position, rotation * Vector3(0, 0, 1)}; }
    Vector3 operator*(const Vector3& point) const { return position + rotation * point; }
    /// What this pose sees there, as seen from outside.
    Pose operator*(const Pose& inner) const {
        return {*this * inner.position, glm::normalize(rotation * inner.rotation)};
    }
    friend bool operator==(const Pose&, const Pose&) = default;
};

} // namespace Engine
