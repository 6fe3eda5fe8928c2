#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// Simplifying turns some triangles over, which shows as specks. Where two of them share their four corners
/// in the other way, both face outwards again; two that lie on each other go. Then edges follow the surface's
/// bends and the borders of its colours. Three corners a triangle.
void Unfold(const Part& part, std::vector<std::uint32_t>& corners);

} // namespace Drawing
