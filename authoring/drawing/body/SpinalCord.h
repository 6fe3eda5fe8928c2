#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// The middle of the vertebral canal, where the cord lies.
vec3 InCanal(float height);

/// The cord in the canal of the spine, and the roots below its end.
Parts MakeSpinalCord();

} // namespace Drawing
