#pragma once

#include "engine/xr/HeadsetReport.h"

#include <array>
#include <string_view>

namespace Engine {

using HandJoints = std::array<JointPose, HandJointCount>;

/// "open", "fist", "point", "pinch", "thumb" (up, from a fist): what a hand at this wrist looks like. False
/// for another name.
bool ShapeHand(std::string_view name, HandSide side, const Pose& wrist, HandJoints& joints);

/// Follows from the fingers alone where a bare hand is held, where it points, and whether it pinches or makes
/// a fist.
void ReadFingers(HandReport& hand, HandSide side, const Pose& head);

} // namespace Engine
