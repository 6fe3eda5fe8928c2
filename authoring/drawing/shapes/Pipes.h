#pragma once

#include "authoring/drawing/shapes/Polygoniser.h"

namespace Drawing {

/// A hollow pipe with its branches. The first course begins open; thin branches are solid.
Mesh Pipes(const std::vector<Curve>& courses, float wall);

} // namespace Drawing
