#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

float PancreasSurface(vec3 p);

/// With its duct, and the spleen at its tail.
Parts MakePancreas(float cell);

} // namespace Drawing
