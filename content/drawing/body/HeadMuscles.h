#pragma once

#include "content/drawing/body/Flesh.h"

namespace Drawing {

/// Of head and neck.
std::vector<Muscle> MusclesOfHead();

} // namespace Drawing
