#pragma once

#include "authoring/drawing/body/Figure.h"
#include "authoring/drawing/shapes/Polygoniser.h"

#include <span>

namespace Drawing {

/// What muscles, tendons and bones draw upon the skin: a line on the left half, as one sees it when one
/// stands `from` degrees beside the front; 90 looks at the left side, 180 at the back. Long lines fade at
/// their ends.
struct SoftForm {
    float from;
    std::vector<vec2> line; // to the right and up, in the picture
    float width, height;    // negative: a furrow
    float ofMan = 0;        // comes on top of the height
};

/// Forms on the skin that they were laid upon.
class SoftForms {
public:
    SoftForms(const Shape& ground, std::span<const SoftForm> forms, Sex sex);

    /// How much higher the skin lies there.
    float HeightAt(vec3 left) const;

private:
    struct Laid {
        std::vector<vec4> points; // along its line, with their strengths
        vec3 middle;
        float reach, width, height;
    };
    static float Sum(const Laid& form, vec3 left);

    std::vector<Laid> _forms;
};

} // namespace Drawing
