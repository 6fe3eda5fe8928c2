#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// All arteries, veins and lymphatic vessels.
Parts MakeVessels();

} // namespace Drawing
