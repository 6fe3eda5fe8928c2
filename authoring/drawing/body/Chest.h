#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

constexpr int RibPairs = 12;

/// A left rib from the spine to its end, and the cartilage that leads on; the last two have none.
struct RibCourse {
    Curve bone, cartilage;
};

RibCourse CourseOfRib(int index);

/// Out of the chest, on the level.
vec3 OutOfChest(vec3 p);

/// The way of vessels and nerves, which run along the rib's lower edge.
Curve BelowRib(const RibCourse& rib, float distance, float startRadius, float endRadius);

Parts MakeRibs();
Part MakeBreastbone(float cell);

} // namespace Drawing
