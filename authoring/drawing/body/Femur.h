#pragma once

#include "authoring/drawing/shapes/Distance.h"

namespace Drawing {

/// The left thigh bone.
float Femur(vec3 p);

} // namespace Drawing
