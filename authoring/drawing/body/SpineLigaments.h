#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// Before, between and behind the vertebrae.
Parts MakeSpineLigaments();

} // namespace Drawing
