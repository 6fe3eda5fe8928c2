#pragma once

#include "authoring/drawing/shapes/Mesh.h"

namespace Drawing {

/// A closed tube with as few rings as its bends allow, for the many thin branches of vessels and nerves. Ends
/// that are at least `hollowFrom` thick look as if they were cut, with the mouth of a pipe.
Mesh LeanTube(const Curve& path, const std::function<float(float t)>& radius, int around, float exactness = 1,
              float hollowFrom = 1e9f);

} // namespace Drawing
