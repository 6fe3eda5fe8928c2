#pragma once

#include "authoring/drawing/shapes/Curve.h"

namespace Drawing {

/// Two thin veins, one on each side of an artery, with bridges over it. `from` and `to` are parts of the
/// artery's way. Both begin at the end of the vein into which they flow, if it is given.
std::vector<Curve> CompanionVeins(const Curve& artery, float from, float to, float radius,
                                  const Curve* trunk = nullptr);

} // namespace Drawing
