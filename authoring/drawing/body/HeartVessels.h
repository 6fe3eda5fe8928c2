#pragma once

#include "authoring/drawing/body/VesselTree.h"

namespace Drawing {

/// On the heart's surface.
Parts MakeHeartVessels();

} // namespace Drawing
