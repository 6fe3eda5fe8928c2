#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// How far a point of the cerebrum's outer layer lies from the middle of the next furrow.
float FromFurrow(vec3 p);

/// What remains of the left half when its cortex is taken off.
float BelowCortex(vec3 left);

/// The cerebrum's cortex, a part for each gyrus. In the skull's space.
Parts MakeGyri(float cell);

} // namespace Drawing
