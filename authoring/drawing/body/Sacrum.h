#pragma once

#include "authoring/drawing/shapes/Distance.h"

namespace Drawing {

float Sacrum(vec3 p);

/// Over the face that carries the spine.
float HeightOnSacrum(vec3 p);

} // namespace Drawing
