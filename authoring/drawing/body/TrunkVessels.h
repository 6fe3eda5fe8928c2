#pragma once

#include "authoring/drawing/body/VesselTree.h"

namespace Drawing {

/// Arteries and veins of belly and pelvis.
Parts MakeTrunkVessels();

} // namespace Drawing
