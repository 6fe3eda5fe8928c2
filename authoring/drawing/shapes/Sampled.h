#pragma once

#include "authoring/drawing/shapes/Polygoniser.h"

namespace Drawing {

/// A shape with a long formula, worked out once on a grid. Beyond it the border's values hold.
class Sampled {
public:
    Sampled(const Shape& shape, const Bounds& bounds, float cell);

    float Distance(vec3 p) const;

private:
    float At(glm::ivec3 corner) const;

    vec3 _origin;
    float _cell;
    glm::ivec3 _corners;
    std::vector<float> _values;
};

} // namespace Drawing
