#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

enum class TeethRow { Upper, Lower };

constexpr int TeethOfOneSide = 8;

/// A tooth of the left side with its root, counted from the front. In the skull's space.
float Tooth(vec3 p, int index, TeethRow row);
/// Where its crown meets the root.
vec3 NeckOfTooth(int index, TeethRow row);
float Teeth(vec3 p, TeethRow row);
/// A jaw with an open socket around each root.
float WithSockets(float jaw, vec3 left, TeethRow row);

} // namespace Drawing
