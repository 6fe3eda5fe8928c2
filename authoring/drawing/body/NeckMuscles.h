#pragma once

#include "authoring/drawing/body/Flesh.h"

namespace Drawing {

/// Of head and neck.
std::vector<Muscle> MusclesOfNeck();

} // namespace Drawing
