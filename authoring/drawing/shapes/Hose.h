#pragma once

#include "authoring/drawing/shapes/Mesh.h"

namespace Drawing {

/// A tube with a wall, and with open ends where others go on. Several may share a path: each has its own part
/// of it, and they meet without a step.
struct Hose {
    Curve path; // as thick as its points say
    float wall = 0.2f;
    int rings = 60, around = 14;
    float from = 0, to = 1;
    bool isBlindAtStart = false, isBlindAtEnd = false;
    /// How far the wall is drawn in, in centimetres.
    std::function<float(float t, float angle)> relief = nullptr;
    /// How far its angles turn around the path, which they follow otherwise.
    std::function<float(float t)> twist = nullptr;
};

Mesh MakeHose(const Hose& hose);

/// A band that lies on its outer side, along the whole of it.
Mesh MakeBandOnHose(const Hose& hose, float angle, float halfWidth, float thickness);

} // namespace Drawing
