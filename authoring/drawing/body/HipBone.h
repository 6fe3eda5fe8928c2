#pragma once

#include "authoring/drawing/shapes/Distance.h"

namespace Drawing {

/// The left one: ilium, ischium and pubis.
float HipBone(vec3 p);

} // namespace Drawing
