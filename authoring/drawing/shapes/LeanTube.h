#pragma once

#include "authoring/drawing/shapes/Mesh.h"

namespace Drawing {

enum class TubeEnd {
    Round,
    Pointed, // it thins out to nothing there
    Cut,     // one looks into it, as into a pipe
    Hidden   // in another tube
};

struct LeanTube {
    Curve path; // as thick as its points say
    int around = 6;
    float exactness = 1; // more where one looks from near
    TubeEnd start = TubeEnd::Round, end = TubeEnd::Round;
};

/// A closed tube for the many thin branches of vessels and nerves. It has rings where it bends, and few where
/// it is straight.
Mesh MakeLeanTube(const LeanTube& tube);

} // namespace Drawing
