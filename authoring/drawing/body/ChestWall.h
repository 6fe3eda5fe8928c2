#pragma once

#include "authoring/drawing/body/Part.h"
#include "authoring/drawing/shapes/Sampled.h"

namespace Drawing {

/// The left half of the ribs with all that fills the spaces between them, on which other muscles lie.
const Sampled& ChestWall();

/// The same with the serratus anterior, which lies next to it.
const Sampled& ChestWallWithSerratus();

/// The two layers between the ribs, and the serratus anterior.
Parts MakeChestWall();

} // namespace Drawing
