#pragma once

#include "authoring/drawing/shapes/Mesh.h"

namespace Drawing {

/// A thin, closed leaf. `surface` tells the place of its middle for 0 to 1 across and 0 to 1 along.
Mesh Leaf(const std::function<vec3(vec2 at)>& surface, float thickness, int columns, int rows);

/// One that is bent to a ring, so that it ends across where it began.
Mesh RingLeaf(const std::function<vec3(vec2 at)>& surface, float thickness, int columns, int rows);

} // namespace Drawing
