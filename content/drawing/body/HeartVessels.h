#pragma once

#include "content/drawing/body/VesselTree.h"

namespace Drawing {

/// On the heart's surface.
Parts MakeHeartVessels();

} // namespace Drawing
