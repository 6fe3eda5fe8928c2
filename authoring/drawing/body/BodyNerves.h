#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// The nerves of trunk and limbs.
Parts MakeBodyNerves();

} // namespace Drawing
