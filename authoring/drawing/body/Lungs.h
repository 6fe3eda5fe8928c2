#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// The lobes of both lungs.
Parts MakeLungs(float cell);

} // namespace Drawing
