#pragma once

#include "content/drawing/body/Part.h"

namespace Drawing {

/// Head and the beginning of the neck, in the skull's space.
float HeadSkin(vec3 p);

/// Down to the hips and wrists.
Mesh MakeSkin(float cell);

/// Head and neck alone, in the skull's space.
float HeadAndNeckSkin(vec3 p);

} // namespace Drawing
