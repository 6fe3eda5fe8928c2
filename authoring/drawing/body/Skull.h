#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// The skull's formulas have their origin in the middle of the braincase.
float Braincase(vec3 p);
float Skull(vec3 p);
/// Without its base, and with bone where sockets and openings are.
float ClosedSkull(vec3 p);
float Jaw(vec3 p);

/// Those of the left half, on the skull's bone with this id and on the jaw.
std::vector<Landmark> LandmarksOfSkull(std::string_view bone);
std::vector<Landmark> LandmarksOfJaw();

constexpr vec3 EyeAt(3.15f, -3.65f, 7.35f); // the middle of the left eyeball

} // namespace Drawing
