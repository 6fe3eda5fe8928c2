#pragma once

#include "authoring/drawing/body/Flesh.h"

namespace Drawing {

/// A strand of the left leg from its origin on one bone to its end on another. Between them its places are
/// told from the leg's middle line.
struct LegCourse {
    std::vector<Section> from;
    std::vector<InLimb> through;
    std::vector<Section> to;
};

struct LegMuscle {
    const char* id;
    std::vector<LegCourse> courses;
    float lead = 0;      // as of `Muscle`
    float spread = 1.3f; // they fill the leg
};

/// A place told in the space in which a foot is made.
Section InFoot(vec3 middle, vec3 outward, float halfWidth, float halfThickness);

std::vector<Muscle> Along(const std::vector<LegMuscle>& muscles);

} // namespace Drawing
