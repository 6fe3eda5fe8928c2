#pragma once

#include "content/drawing/body/Part.h"

namespace Drawing {

/// A right hand, upright, seen from its back. Its origin lies where the middle finger's bones begin.
Parts MakeHand(float cell);
Mesh MakeHandSkin(float cell);

} // namespace Drawing
