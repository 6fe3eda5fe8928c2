#pragma once

#include "authoring/drawing/shapes/Distance.h"

namespace Drawing {

/// Foot and ankle, in the foot's own space.
float FootSkin(vec3 p);

} // namespace Drawing
