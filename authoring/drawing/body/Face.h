#pragma once

#include "authoring/drawing/body/Figure.h"

namespace Drawing {

/// The skin before the ears and above the neck, in the skull's space.
float Face(vec3 p, Sex sex);

} // namespace Drawing
