#pragma once

#include "authoring/drawing/shapes/Mesh.h"

namespace Drawing {

/// A closed tube with as few rings as its bends allow, for the many thin branches of vessels and nerves.
Mesh LeanTube(const Curve& path, const std::function<float(float t)>& radius, int around,
              float exactness = 1);

} // namespace Drawing
