#pragma once

#include "authoring/drawing/body/Flesh.h"

namespace Drawing {

/// From the hip to the ankle.
std::vector<Muscle> MusclesOfLeg();

} // namespace Drawing
