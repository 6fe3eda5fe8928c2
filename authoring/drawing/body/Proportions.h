#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// Where a point of the drawn body lies in the finished one. Head and neck get the proportions that adults
/// have on average: all that lies in them follows, so that it still fits.
vec3 InProportion(vec3 p);

void GiveProportions(Parts& parts);

} // namespace Drawing
