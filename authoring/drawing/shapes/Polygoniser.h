#pragma once

#include "authoring/drawing/shapes/Mesh.h"

namespace Drawing {

using Shape = std::function<float(vec3 p)>;

struct Bounds {
    vec3 low, high;
};

inline bool IsIn(vec3 p, const Bounds& box) {
    return glm::all(glm::greaterThan(p, box.low)) && glm::all(glm::lessThan(p, box.high));
}

inline bool Touch(const Bounds& one, const Bounds& other) {
    return glm::all(glm::lessThan(one.low, other.high)) && glm::all(glm::lessThan(other.low, one.high));
}

/// The shape's surface as a mesh with points about `cell` apart. Where the formula gives more than the true
/// distance, `excess` says how many times more at most: places that seem to be further off are left out.
Mesh Polygonise(const Shape& shape, const Bounds& bounds, float cell, float excess = 1.6f);

} // namespace Drawing
