#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// From the space in which a hand is made to the end of the left arm.
mat4 BelowElbow();

/// Collarbones, shoulder blades and the bones of arms and hands.
Parts MakeArms(float cell);

} // namespace Drawing
