#pragma once

#include "authoring/drawing/body/VesselTree.h"

namespace Drawing {

/// On the heart's surface.
Parts MakeHeartVessels();

/// How far a place of the body lies from the larger ones.
float FromHeartVessels(vec3 p);

} // namespace Drawing
