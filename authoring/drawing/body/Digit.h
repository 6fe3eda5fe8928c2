#pragma once

#include "authoring/drawing/shapes/Distance.h"

namespace Drawing {

/// A joint of a finger or toe, or its tip; `front` is where it bends to.
struct Joint {
    vec3 middle, front;
    float radius; // of the skin around it
};

struct Nail {
    float halfWidth, halfLength;
};

/// The skin of a finger or toe, with pads and creases in front, and knuckles and a nail behind.
class Digit {
public:
    Digit(const std::vector<Joint>& joints, const Nail& nail);

    float Distance(vec3 p) const;
    /// How far a place of the skin lies from the nail's outline, negative on the nail.
    float ToNail(vec3 p) const;

private:
    struct Ring {
        vec3 middle, front;
        float radius;
        float toJoint; // how far the next joint lies away
        float pad;     // 1 half way between two joints
    };

    /// Seen from the tip: how far above the bone, to the side, and beyond the tip.
    vec3 FromTip(vec3 p) const;
    float OutlineOfNail(vec3 fromTip) const;
    float WithNail(vec3 p, float skin) const;

    std::vector<Ring> _rings;
    vec3 _tip, _along, _front, _side;
    float _tipRadius, _reach;
    Nail _nail;
};

} // namespace Drawing
