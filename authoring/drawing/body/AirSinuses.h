#pragma once

#include "authoring/drawing/shapes/Distance.h"

namespace Drawing {

/// Bones of the skull with the air that they hold, in its space. Thin walls remain around it but for the
/// way to the nose.
float WithFrontalSinus(float bone, vec3 p);
float WithSphenoidalSinus(float bone, vec3 p);
float WithMaxillarySinus(float bone, vec3 p);

} // namespace Drawing
