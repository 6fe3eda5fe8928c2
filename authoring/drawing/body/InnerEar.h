#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// Within the temporal bones: the cochlea, and the canals for balance with the room from which both begin.
Parts MakeInnerEars();

} // namespace Drawing
