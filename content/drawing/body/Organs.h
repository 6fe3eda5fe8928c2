#pragma once

#include "content/drawing/body/Part.h"

namespace Drawing {

/// Upright around its own middle, with the tip below.
float UprightHeart(vec3 p);
/// From there to where it leans in the chest.
vec3 InChest(vec3 p);
Part MakeHeart(float cell);

/// The windpipe with its rings.
Parts MakeAirway();

} // namespace Drawing
