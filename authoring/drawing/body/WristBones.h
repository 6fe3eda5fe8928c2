#pragma once

#include "authoring/drawing/body/FittedBones.h"

namespace Drawing {

/// The eight bones of a left wrist, in the hand's space.
std::vector<LooseBone> BonesOfWrist(float cell);

} // namespace Drawing
