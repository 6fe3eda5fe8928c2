#pragma once

#include "authoring/drawing/shapes/Distance.h"

namespace Drawing {

/// A long bone of hand or foot, from its joint towards the tip.
struct FingerBone {
    vec3 from, to, front;
    float radius;
    bool isInPalm, isTip;
};

float FingerBoneShape(vec3 p, const FingerBone& bone);

} // namespace Drawing
