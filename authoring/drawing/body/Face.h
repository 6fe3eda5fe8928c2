#pragma once

#include "authoring/drawing/body/Figure.h"

namespace Drawing {

/// The skin before the ears and above the neck, in the skull's space.
float Face(vec3 p, Sex sex);
/// How high a place lies in a nostril, 0 outside of them.
float DepthInNostril(vec3 left);
/// From the line between the lips, 0, to the edge of their red, 1.
float AcrossLips(vec3 p, Sex sex);
/// How far a place lies from the opening between the lids, negative in it; the upper lid's edge comes first.
vec2 BesideLids(vec3 left, Sex sex);

} // namespace Drawing
