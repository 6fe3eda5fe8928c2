#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// Arteries and veins of head, chest and arms.
Parts MakeVessels();

} // namespace Drawing
