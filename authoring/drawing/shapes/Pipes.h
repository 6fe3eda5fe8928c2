#pragma once

#include "authoring/drawing/shapes/Polygoniser.h"

namespace Drawing {

/// A hollow pipe with its branches; thin ones are solid. It ends as if cut through: one looks past a flat
/// wall into the first course's beginning, and into every other end that is hollow and lies in no other pipe.
/// It also opens into the pipes that lead `onwards`, and leaves out the room of `before`, from which it
/// comes.
Mesh Pipes(const std::vector<Curve>& courses, float wall, const std::vector<Curve>& onwards = {},
           const std::vector<Curve>& before = {});

} // namespace Drawing
