#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// From the space in which a foot is made, straight ahead below its ankle, to the end of the left leg.
mat4 BelowAnkle();

/// The bones of both feet, in the body's space.
Parts MakeFeet(float cell);

} // namespace Drawing
