#pragma once

#include "authoring/drawing/shapes/Mesh.h"

namespace Drawing {

/// Hand and forearm, in the hand's space.
float HandSkin(vec3 p);
/// From the outline of the nearest nail, negative on it.
float ToFingernail(vec3 p);
Mesh MakeHandSkin(float cell);

} // namespace Drawing
