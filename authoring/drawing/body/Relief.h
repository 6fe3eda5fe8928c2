#pragma once

#include "authoring/drawing/body/Figure.h"

#include <span>

namespace Drawing {

/// Clay that is laid on along a line, or taken away where `height` is negative.
struct Stroke {
    vec3 from, to;
    float width, height, ofMan = 0; // `ofMan` comes on top of it
};

/// How much higher the strokes make the skin there. They lie on the left and count for both sides.
float Relief(std::span<const Stroke> strokes, vec3 p, Sex sex);

} // namespace Drawing
