#pragma once

#include "authoring/drawing/body/Flesh.h"

namespace Drawing {

enum class CordEnd {
    InBone,
    InOtherCord,
    None // the belly itself thins out onto the bone
};

/// A strand of the left leg from its origin on one bone to its end on another. Between them its places are
/// told from the leg's middle line.
struct LegCourse {
    std::vector<Section> from;
    std::vector<InLimb> through;
    std::vector<Section> to;
    CordEnd end = CordEnd::InBone;
};

struct LegMuscle {
    const char* id;
    std::vector<LegCourse> courses;
    float lead = 0;      // as of `Muscle`
    float spread = 1.3f; // they fill the leg
};

/// A place told in the space in which a foot is made.
Section InFoot(vec3 middle, vec3 outward, float halfWidth, float halfThickness);
std::vector<Section> InFoot(const std::vector<InSpace>& places, vec3 outward);

/// Adds a tendon.
void AddCord(Muscle& muscle, std::vector<Section> cord, CordEnd end = CordEnd::InBone);
/// Adds a belly that begins flat on its bone, or on another muscle's tendon. Where it grows thin, its tendon
/// begins.
void AddCourse(Muscle& muscle, const std::vector<Section>& course, CordEnd end = CordEnd::InBone,
               CordEnd begin = CordEnd::InBone);

std::vector<Muscle> Along(const std::vector<LegMuscle>& muscles);

} // namespace Drawing
