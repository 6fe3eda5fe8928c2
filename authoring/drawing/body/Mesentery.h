#pragma once

#include "authoring/drawing/shapes/Curve.h"

namespace Drawing {

/// The branches of a mesenteric vessel to the small intestine: they join in arches, from which straight ones
/// lead on.
std::vector<Curve> MesentericArches(const Curve& trunk, float radius);

} // namespace Drawing
