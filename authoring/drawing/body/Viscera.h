#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// Lungs, the organs of the belly and the pelvis, glands, lymph nodes and eyes.
Parts MakeViscera(float cell);

} // namespace Drawing
