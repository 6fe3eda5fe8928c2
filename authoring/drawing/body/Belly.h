#pragma once

#include "authoring/drawing/shapes/Distance.h"

namespace Drawing {

/// The room for the belly's organs, negative inside: below the diaphragm, within the muscles, before the
/// spine and what runs along it.
float BellyRoom(vec3 p);

/// Where that room ends in front.
float FrontOfBelly(float x, float height);

} // namespace Drawing
