#pragma once

#include "authoring/drawing/body/VesselTree.h"

namespace Drawing {

/// Arteries and veins of belly and pelvis, and those between heart and lungs.
Parts MakeTrunkVessels();

} // namespace Drawing
