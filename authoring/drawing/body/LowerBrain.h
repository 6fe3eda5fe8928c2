#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// What lies below the tentorium, filled and without fine folds. In the skull's space.
float LowerBrain(vec3 p);

/// Midbrain, pons, medulla and cerebellum.
Parts MakeLowerBrain(float cell);

} // namespace Drawing
