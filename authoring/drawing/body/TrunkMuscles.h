#pragma once

#include "authoring/drawing/body/Flesh.h"

namespace Drawing {

/// Of chest, back and belly.
std::vector<Muscle> MusclesOfTrunk();

/// Those among them on which the chest's muscles lie.
std::vector<Muscle> MusclesOfBellyFront();

/// The tendon before the straight muscles of the belly.
Parts MakeRectusSheath();

} // namespace Drawing
