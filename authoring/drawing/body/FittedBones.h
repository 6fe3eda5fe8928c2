#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// A bone as it would be without its neighbours.
struct LooseBone {
    std::string id;
    Shape shape;
    Bounds bounds;
    int firmness; // what is less firm takes on this one's form where the two meet
    float cell;
    std::vector<Landmark> landmarks{};
};

/// Bones whose facets lie on each other. Equally firm ones share the room between them.
Parts FitTogether(const std::vector<LooseBone>& bones);

} // namespace Drawing
