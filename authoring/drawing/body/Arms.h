#pragma once

#include "authoring/drawing/body/Part.h"
#include "authoring/drawing/shapes/Sampled.h"

namespace Drawing {

/// From the space in which a hand is made to the end of the left arm.
mat4 BelowElbow();

/// In the middle of the left shoulder blade's inner edge, where muscles of the trunk end.
vec3 OnInnerEdgeOfBlade(float height);

/// Collarbone, shoulder blade and upper arm of the left side, for what lies on them.
const Sampled& BonesOfShoulder();

enum class FaceOfBlade { Front, Back };
/// The same for what lies on this face of the shoulder blade, which is thick towards the other one: it is too
/// thin to keep muscles apart.
const Sampled& BonesOfShoulder(FaceOfBlade face);

/// Radius and ulna, and the end of the upper arm.
const Sampled& BonesOfElbow();

/// Collarbones, shoulder blades and the bones of arms and hands.
Parts MakeArms(float cell);

} // namespace Drawing
