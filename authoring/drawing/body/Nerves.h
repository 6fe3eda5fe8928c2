#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// Brain, spinal cord and the nerves of head, trunk and limbs.
Parts MakeNerves(float cell);

} // namespace Drawing
