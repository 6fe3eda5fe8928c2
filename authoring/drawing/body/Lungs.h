#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// The distance to both lungs, without the clefts between their lobes.
float LungSurface(vec3 p);

/// The lobes of both lungs.
Parts MakeLungs(float cell);

} // namespace Drawing
