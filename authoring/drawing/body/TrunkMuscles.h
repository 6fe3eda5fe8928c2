#pragma once

#include "authoring/drawing/body/Flesh.h"

namespace Drawing {

/// Of chest, back and belly.
std::vector<Muscle> MusclesOfTrunk();

/// The tendon before the straight muscles of the belly.
Parts MakeRectusSheath();

} // namespace Drawing
