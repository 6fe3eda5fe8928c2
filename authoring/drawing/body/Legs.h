#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// The bones from the hip to the ankle.
Parts MakeLegs(float cell);

} // namespace Drawing
