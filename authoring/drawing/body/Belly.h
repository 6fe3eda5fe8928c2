#pragma once

#include "authoring/drawing/shapes/Distance.h"

namespace Drawing {

/// The room for the belly's organs, negative inside: below the diaphragm, within the muscles, before the
/// spine and what runs along it.
float BellyRoom(vec3 p);

/// Furrows that divide a gland's surface into lobules about `size` wide, 0 to 1 deep.
float Furrows(vec3 p, float size);

} // namespace Drawing
