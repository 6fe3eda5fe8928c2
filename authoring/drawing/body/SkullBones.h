#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// The bones of braincase and face.
Parts MakeSkull(float cell);

/// The lower jaw, all teeth and the hyoid bone.
Parts MakeJaw(float cell);

/// The middle of the hyoid bone, from its front (0) along the left horn (1). In the body's space.
vec3 HyoidAt(float along);

} // namespace Drawing
