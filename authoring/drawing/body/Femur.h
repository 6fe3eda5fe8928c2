#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// The left thigh bone.
float Femur(vec3 p);
std::vector<Landmark> LandmarksOfFemur();

/// Where it glides in hip and knee, 0 to 1: on its head, the two wheels and the track before them.
float CartilageOfFemur(vec3 p);

} // namespace Drawing
