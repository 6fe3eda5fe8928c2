#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// A bone of the left foot, which points straight ahead here, with its ankle at x = 0 and z = 0.
struct FootBone {
    std::string id;
    Shape shape;
    Bounds bounds;
    bool isInMidfoot = false; // where bones share the room between them
    std::vector<Landmark> landmarks{};
};

/// In an order in which each leaves room for those before it, so that they meet in their joints.
const std::vector<FootBone>& FootBones();

/// The bone with its joints.
float FootBoneShape(vec3 p, std::size_t index);

/// A long bone of midfoot or toe.
struct ToeBone {
    vec3 from, to;
    float radius;
    bool isInMidfoot, isTip;
};

/// From the great toe to the little one, each from the midfoot to its tip.
const std::vector<std::vector<ToeBone>>& Toes();

} // namespace Drawing
