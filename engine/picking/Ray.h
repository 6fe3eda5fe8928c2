#pragma once

#include "engine/Math.h"

namespace Engine {

struct Ray {
    Vector3 origin{0}, direction{0, 0, 1};

    /// Distances along a ray count in lengths of its direction.
    Vector3 At(float distance) const { return origin + direction * distance; }
    friend bool operator==(const Ray&, const Ray&) = default;
};

} // namespace Engine
