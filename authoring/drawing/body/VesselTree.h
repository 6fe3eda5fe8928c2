#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

enum class Sides { One, Both };

/// A vessel with its branches, each of which begins within another.
struct VesselTree {
    const char* id;
    Tissue tissue;
    Sides sides;
    std::vector<Curve> branches;
};

/// `toBody` leads there from the tree's own space. What would come out of the skin is moved below it.
void AppendTree(Parts& parts, VesselTree tree, const mat4& toBody = mat4(1));

} // namespace Drawing
