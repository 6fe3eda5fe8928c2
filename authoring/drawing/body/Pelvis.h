#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// The middle of the left thigh bone's head.
constexpr vec3 HipJoint(8.8f, 91.0f, 0.2f);

/// The socket looks outwards, to the front and down.
inline const vec3 OutOfSocket = normalize(vec3(0.78f, -0.45f, 0.42f));

/// Hip bones, sacrum and coccyx.
Parts MakePelvis(float cell);

} // namespace Drawing
