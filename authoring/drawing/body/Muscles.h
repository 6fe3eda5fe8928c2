#pragma once

#include "authoring/drawing/body/Diaphragm.h"

namespace Drawing {

/// The main muscles of trunk and limbs.
Parts MakeMuscles(float cell);

} // namespace Drawing
