#pragma once

#include "authoring/drawing/body/Flesh.h"

namespace Drawing {

/// Their bellies, from the bones on which they begin.
std::vector<Muscle> MusclesOfForearm();

} // namespace Drawing
