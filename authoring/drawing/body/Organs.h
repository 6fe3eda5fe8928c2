#pragma once

#include "authoring/drawing/body/Part.h"

#include <span>

namespace Drawing {

/// The left one of a pair.
struct Organ {
    const char* id;
    float (*shape)(vec3);
    Bounds bounds;
    bool isPair = false;
};
void AppendOrgans(Parts& parts, std::span<const Organ> organs, float cell);

} // namespace Drawing
