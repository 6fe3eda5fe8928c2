#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// The bones of braincase and face.
Parts MakeSkull(float cell);

/// The lower jaw, all teeth and the hyoid bone.
Parts MakeJaw(float cell);

} // namespace Drawing
