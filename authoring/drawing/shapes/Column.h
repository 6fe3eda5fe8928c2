#pragma once

#include "authoring/drawing/shapes/Distance.h"

#include <span>

namespace Drawing {

/// An outline at one height.
struct Level {
    float height, halfWidth, halfDepth;
    vec2 middle; // to the left, to the front
};

/// Something upright, like trunk, limb or bone, from level to level, from below.
class Column {
public:
    explicit Column(std::span<const Level> levels);

    /// From its sides; it has no ends.
    float Distance(vec3 p) const;

private:
    float _lowest;
    std::vector<vec4> _outlines;
};

} // namespace Drawing
