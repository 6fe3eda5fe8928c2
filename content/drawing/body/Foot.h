#pragma once

#include "content/drawing/body/Part.h"

namespace Drawing {

/// The bones of both feet, in the body's space.
Parts MakeFeet(float cell);

} // namespace Drawing
