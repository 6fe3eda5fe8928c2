#pragma once

#include "authoring/drawing/body/Flesh.h"

namespace Drawing {

/// The long ones beside the spine.
std::vector<Muscle> MusclesOfBack();

/// The thin ones that lie on those and move the ribs from behind.
Parts MakeMusclesToRibs();

} // namespace Drawing
