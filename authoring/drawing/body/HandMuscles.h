#pragma once

#include "authoring/drawing/body/Flesh.h"

namespace Drawing {

/// The small muscles between the bones of the hand and on the balls of thumb and little finger.
std::vector<Muscle> MusclesOfHand();

} // namespace Drawing
