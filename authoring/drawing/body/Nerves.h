#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// The brain, in the skull's space.
float Brain(vec3 p);

/// How far a point of the brain's outer layer lies from the middle of the next furrow, 0 to about 1.
float FromFurrow(vec3 p);

/// Brain, spinal cord and the nerves of trunk and limbs.
Parts MakeNerves(float cell);

} // namespace Drawing
