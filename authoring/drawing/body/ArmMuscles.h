#pragma once

#include "authoring/drawing/body/Flesh.h"

namespace Drawing {

/// From the shoulder to the fingers.
std::vector<Muscle> MusclesOfArm();

} // namespace Drawing
