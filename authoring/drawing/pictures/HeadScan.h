#pragma once

#include "authoring/drawing/shapes/Distance.h"

namespace Drawing {

/// How bright a scanner shows a point of the head, 0 to 1. In the skull's space.
float ScannedHead(vec3 p);

} // namespace Drawing
