#pragma once

#include "authoring/drawing/body/Part.h"

#include <span>

namespace Drawing {

/// The hollow vessels that enter and leave the heart, as far as the lungs and the pelvis. They carry stumps
/// of the thick ones among the `branches`, which show where these begin when they are away.
Parts MakeGreatVessels(std::span<const Curve> branches);

/// The distance to the middle of their walls, less than 0 within.
float FromWallOfAorta(vec3 p);
float FromWallsOfVenaeCavae(vec3 p);

/// The middle of the aorta where it runs down before the spine.
vec3 AortaAt(float height);

} // namespace Drawing
