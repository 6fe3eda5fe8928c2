#pragma once

#include "authoring/drawing/body/Flesh.h"

namespace Drawing {

/// Of chest, back and belly.
std::vector<Muscle> MusclesOfTrunk();

} // namespace Drawing
