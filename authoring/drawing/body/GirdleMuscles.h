#pragma once

#include "authoring/drawing/body/Flesh.h"

namespace Drawing {

/// The thick ones that run from the shoulder blade's back and from the chest to the arm.
std::vector<Muscle> MusclesOfShoulderBlade();
std::vector<Muscle> PectoralMuscles();

} // namespace Drawing
