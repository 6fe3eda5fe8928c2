#pragma once

#include "authoring/drawing/body/Flesh.h"

namespace Drawing {

/// From the hip to the ankle.
std::vector<Muscle> MusclesOfLeg();

/// Broad and thin over the lower calf, narrow and strong above the heel. The left one.
Part MakeAchillesTendon();

} // namespace Drawing
