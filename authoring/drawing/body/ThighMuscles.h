#pragma once

#include "authoring/drawing/body/Flesh.h"

namespace Drawing {

/// From the hip to the knee, on the left.
std::vector<Muscle> MusclesOfThigh();

} // namespace Drawing
