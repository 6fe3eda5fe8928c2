#pragma once

#include "authoring/drawing/body/Flesh.h"

namespace Drawing {

/// Their bellies, from the bones on which they begin.
std::vector<Muscle> MusclesOfForearm();

/// The cords in which they end, but for those of the fingers.
Mesh TendonsOfForearm();

} // namespace Drawing
