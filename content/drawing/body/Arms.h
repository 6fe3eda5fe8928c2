#pragma once

#include "content/drawing/body/Part.h"

namespace Drawing {

/// Collarbones, shoulder blades and the bones of arms and hands.
Parts MakeArms(float cell);

} // namespace Drawing
