#pragma once

#include "authoring/drawing/body/VesselTree.h"

namespace Drawing {

/// The arteries of ribs and loins, which leave the aorta on both sides of the spine.
std::vector<VesselTree> ArteriesOfTrunkWall();
/// They lead to the azygos vein and its fellows on the left.
std::vector<VesselTree> VeinsOfRibs();

} // namespace Drawing
