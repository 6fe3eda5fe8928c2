#pragma once

#include "authoring/drawing/shapes/Curve.h"

namespace Drawing {

/// Thin vessels or nerves along both sides of the fingers that are named, counted from the thumb. Each begins
/// in the web beside its finger. `front` tells how far before the middle of the bones they lie; the palm is
/// in front.
std::vector<Curve> AlongFingers(int first, int last, float front, float radius);

} // namespace Drawing
