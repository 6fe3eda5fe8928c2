#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// The middle of the elbow's hinge.
constexpr vec3 ElbowInHand(0, -28.3f, 0);

/// A place in the middle of a finger's bones; `front` is where the finger bends to.
struct FingerPlace {
    vec3 middle, front;
};

/// Fingers count from the thumb. Along each, 0 is where its metacarpal begins, 1 the knuckle, 2 the next
/// joint.
FingerPlace AlongFinger(int finger, float place);

/// The bones of hand and forearm, without the gaps between them.
float HandBones(vec3 p);

/// The bones of a left hand and its forearm, upright, the palm to the front. The origin lies where the middle
/// finger's bones begin.
Parts MakeHand(float cell);

} // namespace Drawing
