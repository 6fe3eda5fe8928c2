#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// The main ligaments, membranes and cartilages between the bones; the spine brings its discs itself.
Parts MakeJoints(float cell);

} // namespace Drawing
