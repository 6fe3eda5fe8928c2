#pragma once

#include "authoring/drawing/body/FittedBones.h"

namespace Drawing {

/// What the upper arm turns to the forearm, in the hand's space: a pulley for the ulna and a ball for the
/// radius.
float Trochlea(vec3 p);
float Capitulum(vec3 p);

/// The end of the ulna behind the hinge.
float Olecranon(vec3 p);

/// Radius and ulna of a left arm, in the hand's space.
std::vector<LooseBone> BonesOfForearm(float cell);

} // namespace Drawing
