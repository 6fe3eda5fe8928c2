#pragma once

#include "authoring/drawing/body/FittedBones.h"
#include "authoring/drawing/body/Hand.h"

namespace Drawing {

constexpr vec3 TrochleaMiddle = ElbowInHand + vec3(0.88f, 0, 0),
               CapitulumMiddle = ElbowInHand + vec3(-1.35f, 0, 0.1f),
               OlecranonTip = ElbowInHand + vec3(1, -1.62f, -0.85f);

/// What the upper arm turns to the forearm, in the hand's space: a pulley for the ulna and a ball for the
/// radius.
float Trochlea(vec3 p);
float Capitulum(vec3 p);

/// The end of the ulna around the hinge: the olecranon behind it, the coronoid process before it.
float HookOfElbow(vec3 p);

/// Radius and ulna of a left arm, in the hand's space.
std::vector<LooseBone> BonesOfForearm(float cell);

} // namespace Drawing
