#pragma once

#include "authoring/drawing/shapes/Distance.h"

namespace Drawing {

/// The left one: ilium, ischium and pubis.
float HipBone(vec3 p);

/// How far beyond its joint with the sacrum a place lies.
float BeyondSacrum(vec3 p);

} // namespace Drawing
