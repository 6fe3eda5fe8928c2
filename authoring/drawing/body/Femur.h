#pragma once

#include "authoring/drawing/shapes/Distance.h"

namespace Drawing {

/// The left thigh bone.
float Femur(vec3 p);

/// Where it glides in hip and knee, 0 to 1: on its head, the two wheels and the track before them.
float CartilageOfFemur(vec3 p);

} // namespace Drawing
