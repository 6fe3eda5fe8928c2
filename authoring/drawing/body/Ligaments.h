#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// The broad ones of hip, pelvis and knee.
Parts MakeBroadLigaments();

} // namespace Drawing
