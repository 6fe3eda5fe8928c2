#pragma once

#include "content/drawing/body/Flesh.h"

namespace Drawing {

/// From the shoulder to the fingers.
std::vector<Muscle> MusclesOfArm();

} // namespace Drawing
