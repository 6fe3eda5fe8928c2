#pragma once

#include "authoring/drawing/body/Part.h"

#include <span>

namespace Drawing {

float Sacrum(vec3 p);
std::vector<Landmark> LandmarksOfSacrum(); // those of its left half

/// Its bodies in the middle and the masses at the sides, from the wings to the tip. The upper ones reach into
/// the hip bones.
float BodiesAndWings(vec3 p);

/// On its hollow front, from above; those of its left half.
std::span<const vec3> OpeningsBeforeSacrum();

/// How dark it is in the openings for the nerves, 0 to 1.
float ShadeOfSacrum(vec3 p);

/// A place over the face that carries the spine, in shares of its half size to the left and to the front.
vec3 OnFaceOfSacrum(vec2 share, float height);

} // namespace Drawing
