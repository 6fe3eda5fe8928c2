#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// The left one: ilium, ischium and pubis.
float HipBone(vec3 p);
std::vector<Landmark> LandmarksOfHipBone();

/// How far beyond its joint with the sacrum a place lies.
float BeyondSacrum(vec3 p);

} // namespace Drawing
