#pragma once

#include "authoring/drawing/shapes/Distance.h"

namespace Drawing {

enum class FingerPart { Palm, Middle, Tip };

/// A long bone of the hand, from the joint before it to the one behind it.
struct HandBone {
    vec3 from, to, front;
    float radius; // half the width of a finger's bone at its base, of a metacarpal's head
    FingerPart part;
};

float HandBoneShape(vec3 p, const HandBone& bone);

} // namespace Drawing
