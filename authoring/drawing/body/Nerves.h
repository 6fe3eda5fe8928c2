#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// Brain, spinal cord and the nerves of neck, chest and arms.
Parts MakeNerves(float cell);

/// All nerves of one side as one part.
Parts JoinNerves(Parts parts);

} // namespace Drawing
