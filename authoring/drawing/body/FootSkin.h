#pragma once

#include "authoring/drawing/shapes/Distance.h"

namespace Drawing {

/// Foot and ankle, in the foot's own space.
float FootSkin(vec3 p);
/// From the outline of the nearest nail, negative on it.
float ToToenail(vec3 p);

} // namespace Drawing
