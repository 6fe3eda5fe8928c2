#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// The middle of the elbow's hinge.
constexpr vec3 ElbowInHand(0, -28.3f, 0);

/// The bones of a left hand and its forearm, upright, the palm to the front. The origin lies where the middle
/// finger's bones begin.
Parts MakeHand(float cell);
/// Hand and forearm, in the hand's space.
float HandSkin(vec3 p);
Mesh MakeHandSkin(float cell);

} // namespace Drawing
