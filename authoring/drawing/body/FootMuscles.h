#pragma once

#include "authoring/drawing/body/Flesh.h"

namespace Drawing {

/// The muscles and tendons that lie in the left foot.
std::vector<Muscle> MusclesOfFoot();

} // namespace Drawing
