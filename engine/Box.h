#pragma once

#include "engine/Math.h"

#include <limits>

namespace Engine {

/// Along the axes; empty until something is added.
struct Box {
    Vector3 low{std::numeric_limits<float>::infinity()}, high{-std::numeric_limits<float>::infinity()};

    void Add(const Vector3& point) { low = glm::min(low, point), high = glm::max(high, point); }
    void Add(const Box& other) { low = glm::min(low, other.low), high = glm::max(high, other.high); }
    bool IsEmpty() const { return low.x > high.x; }
    Vector3 Size() const { return high - low; }
    Vector3 Center() const { return (low + high) * 0.5f; }
    Vector3 HalfSize() const { return Size() * 0.5f; }
};

/// Around all corners, seen in another space.
inline Box BoundsOf(const Box& box, const Matrix4& toSpace) {
    Box bounds;
    for (int corner = 0; !box.IsEmpty() && corner < 8; ++corner) {
        const Vector3 point(corner & 1 ? box.high.x : box.low.x, corner & 2 ? box.high.y : box.low.y,
                            corner & 4 ? box.high.z : box.low.z);
        bounds.Add(Vector3(toSpace * Vector4(point, 1)));
    }
    return bounds;
}

} // namespace Engine
