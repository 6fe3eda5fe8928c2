#pragma once

#include "authoring/drawing/shapes/Distance.h"

namespace Drawing {

/// How far from all bones of the left side and the middle, also from what the skull holds: muscles lie around
/// these. Told only nearby; further off it says that much at least.
float FromBones(vec3 p);

/// To where it lies at least this far from them.
vec3 MovedOutOfBones(vec3 p, float height);

/// Where a line over the tips of the spinous processes runs at this height, from the neck's lowest one on.
float BehindSpine(float height);

/// As thick as this, muscles leave room for a vessel or nerve.
constexpr float GreatVessel = 0.3f;

/// How far from those on their way through neck and limbs.
float FromGreatVessels(vec3 p);

} // namespace Drawing
