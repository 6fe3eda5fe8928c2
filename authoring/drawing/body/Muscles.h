#pragma once

#include "authoring/drawing/body/Diaphragm.h"
#include "authoring/drawing/body/Flesh.h"

namespace Drawing {

/// Between which vessels and nerves run to hand and foot.
std::vector<Muscle> LimbMuscles();

/// The main muscles of trunk and limbs.
Parts MakeMuscles(float cell);

} // namespace Drawing
