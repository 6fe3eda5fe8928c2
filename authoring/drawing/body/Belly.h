#pragma once

#include "authoring/drawing/shapes/Distance.h"
#include "authoring/drawing/shapes/Mesh.h"

namespace Drawing {

/// The room for the belly's organs, negative inside: below the diaphragm, within the muscles, before the
/// spine and what runs along it.
float BellyRoom(vec3 p);

/// Where that room ends in front.
float FrontOfBelly(float x, float height);

/// The bowel is drawn as if it filled that room. The flat muscles hold it back, with all that hangs on it.
vec3 HeldByMuscles(vec3 p);
void HoldByMuscles(Mesh& mesh);

} // namespace Drawing
