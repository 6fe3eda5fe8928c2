#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// What the neighbours of the larynx feel.
float LarynxSurface(vec3 p);

/// Its cartilages, vocal folds and membranes.
Parts MakeLarynx(float cell);

} // namespace Drawing
