#pragma once

#include "engine/Math.h"

#include <array>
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
    std::array<Vector3, 8> Corners() const {
        std::array<Vector3, 8> corners;
        for (std::size_t i = 0; i < corners.size(); ++i)
            corners[i] = {i & 1 ? high.x : low.x, i & 2 ? high.y : low.y, i & 4 ? high.z : low.z};
        return corners;
    }
};

/// Around all corners, seen in another space.
inline Box BoundsOf(const Box& box, const Matrix4& toSpace) {
    Box bounds;
    if (box.IsEmpty())
        return bounds;
    for (const Vector3& corner : box.Corners())
        bounds.Add(Vector3(toSpace * Vector4(corner, 1)));
    return bounds;
}

} // namespace Engine
