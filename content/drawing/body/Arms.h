#pragma once

#include "content/drawing/body/Part.h"

namespace Drawing {

/// Collarbones, shoulder blades and the bones down to the wrists.
Parts MakeArms(float cell);

} // namespace Drawing
