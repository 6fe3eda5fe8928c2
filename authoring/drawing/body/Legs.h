#pragma once

#include "authoring/drawing/body/Part.h"
#include "authoring/drawing/shapes/Sampled.h"

namespace Drawing {

/// The bones from the hip to the ankle.
Parts MakeLegs(float cell);

/// All bones of the left side from the hip to the ankle, for what lies on them.
const Sampled& BonesOfLeg();

/// The same around the knee, more exactly.
float BonesOfKnee(vec3 p);

} // namespace Drawing
