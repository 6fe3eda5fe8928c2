/*
 * Stores a shape's values at the corners of a grid and answers later questions by blending the
 * eight corners around a place, without calling the shape again.
 */
#include "authoring/drawing/shapes/Sampled.h"

#include "authoring/drawing/shapes/Parallel.h"

namespace Drawing {

using glm::ivec3;

Sampled::Sampled(const Shape& shape, const Bounds& bounds, float cell)
    : _origin(bounds.low), _cell(cell), _corners(ivec3(glm::ceil((bounds.high - bounds.low) / cell)) + 1),
      _values(std::size_t(_corners.x) * std::size_t(_corners.y) * std::size_t(_corners.z)) {
    Parallel(_corners.y, [&](int y) {
        // Each y has its own unbroken stretch of values, so the calls never write to the same
        // place. At must count in this order: y, then z, then x.
        float* value = &_values[std::size_t(y) * std::size_t(_corners.x) * std::size_t(_corners.z)];
        for (int z = 0; z < _corners.z; ++z)
            for (int x = 0; x < _corners.x; ++x)
                *value++ = shape(_origin + vec3(x, y, z) * _cell);
    });
}

float Sampled::At(ivec3 corner) const {
    return _values[(std::size_t(corner.y) * std::size_t(_corners.z) + std::size_t(corner.z)) *
                       std::size_t(_corners.x) +
                   std::size_t(corner.x)];
}

float Sampled::Distance(vec3 p) const {
    // Stops just short of the last corner, so that the next one exists: with 10 corners, 8.999
    // gives corner 8 and its neighbour 9.
    const vec3 place = glm::clamp((p - _origin) / _cell, vec3(0), vec3(_corners) - 1.001f);
    const ivec3 corner(place);
    const vec3 part = place - vec3(corner);
    float sides[2];
    for (int z = 0; z < 2; ++z) {
        const ivec3 below = corner + ivec3(0, 0, z), above = below + ivec3(0, 1, 0), right(1, 0, 0);
        sides[z] =
            mix(mix(At(below), At(below + right), part.x), mix(At(above), At(above + right), part.x), part.y);
    }
    return mix(sides[0], sides[1], part.z);
}

} // namespace Drawing
