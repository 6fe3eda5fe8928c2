#pragma once

#include "authoring/drawing/body/Part.h"
#include "authoring/drawing/shapes/Sampled.h"

namespace Drawing {

/// From the space in which a hand is made to the end of the left arm.
mat4 BelowElbow();

/// Collarbone, shoulder blade and upper arm of the left side, for what lies on them.
const Sampled& BonesOfShoulder();

/// Radius and ulna, and the end of the upper arm.
const Sampled& BonesOfElbow();

/// Collarbones, shoulder blades and the bones of arms and hands.
Parts MakeArms(float cell);

} // namespace Drawing
