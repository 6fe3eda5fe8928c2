#pragma once

#include "authoring/drawing/body/Flesh.h"

namespace Drawing {

/// From pelvis and loin to the thigh bone.
std::vector<Muscle> MusclesOfHip();

} // namespace Drawing
