#pragma once

#include "content/drawing/body/Part.h"

namespace Drawing {

Part MakeHeart(float cell);

/// The windpipe with its rings.
Parts MakeAirway();

} // namespace Drawing
