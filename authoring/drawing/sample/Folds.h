#pragma once

#include "authoring/drawing/shapes/Distance.h"

#include <cstdint>

namespace Drawing {

/// Simplifying turns some triangles over, which shows as specks. Where two of them share their four corners
/// in the other way, both face outwards again; two that lie on each other go. Three corners a triangle.
void Unfold(const std::vector<vec3>& points, std::vector<std::uint32_t>& corners);

} // namespace Drawing
