#pragma once

#include "authoring/drawing/body/Flesh.h"

namespace Drawing {

/// From the shoulder to the fingers.
std::vector<Muscle> MusclesOfArm();

/// The cords in which they end, down to the tips of the fingers.
Parts MakeArmTendons();

} // namespace Drawing
