#pragma once

#include "authoring/drawing/body/VesselTree.h"

namespace Drawing {

/// Arteries and veins of the legs, the forearms and the hands.
Parts MakeLimbVessels();

} // namespace Drawing
