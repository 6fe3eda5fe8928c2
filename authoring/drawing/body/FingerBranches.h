#pragma once

#include "authoring/drawing/shapes/Curve.h"

namespace Drawing {

/// Thin vessels or nerves, one along each of these sides of fingers: 0 is the thumb's outer one, 1 its other
/// one, 9 the outer one of the little finger. Each begins in the web beside its finger. `front` tells how far
/// before the middle of the bones they lie; the palm is in front.
std::vector<Curve> AlongFingers(int firstSide, int lastSide, float front, float radius);

} // namespace Drawing
