#pragma once

#include "authoring/drawing/shapes/Polygoniser.h"

namespace Drawing {

/// A hollow pipe with its branches. The first course begins open; thin branches are solid. It also opens into
/// the pipes that lead `onwards`, and leaves out the room of `before`, from which it comes.
Mesh Pipes(const std::vector<Curve>& courses, float wall, const std::vector<Curve>& onwards = {},
           const std::vector<Curve>& before = {});

} // namespace Drawing
