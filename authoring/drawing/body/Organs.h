#pragma once

#include "authoring/drawing/body/Part.h"

#include <span>

namespace Drawing {

/// The left one of a pair.
struct Organ {
    const char* id;
    float (*shape)(vec3);
    Bounds bounds;
    bool isPair = false;
};
void AppendOrgans(Parts& parts, std::span<const Organ> organs, float cell);

/// Upright around its own middle, with the tip below.
float UprightHeart(vec3 p);
/// From there to where it leans in the chest.
vec3 InChest(vec3 p);
Part MakeHeart(float cell);

/// The windpipe with its rings.
Parts MakeAirway();

} // namespace Drawing
