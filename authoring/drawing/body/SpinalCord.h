#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// The cord in the canal of the spine, and the roots below its end.
Parts MakeSpinalCord();

} // namespace Drawing
