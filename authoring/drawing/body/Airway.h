#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// The windpipe with its rings, and the bronchi as far as the lungs' segments.
Parts MakeAirway(float cell);

} // namespace Drawing
