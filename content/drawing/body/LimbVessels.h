#pragma once

#include "content/drawing/body/VesselTree.h"

namespace Drawing {

/// Arteries and veins of the legs, the forearms and the hands.
Parts MakeLimbVessels();

} // namespace Drawing
