#pragma once

#include "engine/Math.h"
#include "engine/Record.h"
#include "engine/input/Hand.h"
#include "engine/xr/Pose.h"

#include <array>
#include <cstdint>
#include <string>
#include <vector>

namespace Engine {

/// What a user has in a hand, or that it is bare and its fingers are seen.
enum class HandKind { None, Fingers, Controller };
ENUMERATION(HandKind, None, Fingers, Controller)

enum class HandJoint {
    Palm,
    Wrist,
    ThumbMetacarpal,
    ThumbProximal,
    ThumbDistal,
    ThumbTip,
    IndexMetacarpal,
    IndexProximal,
    IndexIntermediate,
    IndexDistal,
    IndexTip,
    MiddleMetacarpal,
    MiddleProximal,
    MiddleIntermediate,
    MiddleDistal,
    MiddleTip,
    RingMetacarpal,
    RingProximal,
    RingIntermediate,
    RingDistal,
    RingTip,
    LittleMetacarpal,
    LittleProximal,
    LittleIntermediate,
    LittleDistal,
    LittleTip
};
constexpr std::size_t HandJointCount = std::size_t(HandJoint::LittleTip) + 1;

/// Its z axis runs along the bone towards the finger's tip, and its y axis out of the back of the hand.
struct JointPose : Pose {
    float radius = 0.01f;
    friend bool operator==(const JointPose&, const JointPose&) = default;
};

struct HandReport {
    HandKind kind = HandKind::None; // none: out of sight, or asleep
    Pose grip;                      // the middle of the fist
    Pose aim;                       // where the ray begins that it points along
    float trigger = 0, squeeze = 0; // 0 to 1; a bare hand pinches and makes a fist
    Vector2 stick{0};               // -1 to 1, y away from the user
    bool primary = false, secondary = false, menu = false, stickPressed = false;
    std::array<JointPose, HandJointCount> joints; // only those of `HandKind::Fingers` are there

    const JointPose& JointAt(HandJoint joint) const { return joints[std::size_t(joint)]; }
    friend bool operator==(const HandReport&, const HandReport&) = default;
};

struct EyeReport {
    Pose pose;
    Matrix4 projection{1}; // from the eye's own space, which looks along z
    friend bool operator==(const EyeReport&, const EyeReport&) = default;
};

/// A wall, a table or the like that the device has found around the user.
struct FoundPlane {
    std::uint64_t id = 0; // stays the same from frame to frame
    Pose pose;            // of its middle; its y axis leads out of it
    Vector2 size{0};      // along x and z
    std::string kind;     // "floor", "wall", "table"…; empty when the device doesn't tell
    friend bool operator==(const FoundPlane&, const FoundPlane&) = default;
};

/// All that a headset tells in a frame. Poses count in metres from the middle of its own floor, in the
/// engine's left-handed space; `HeadsetRig` tells where that is.
struct HeadsetReport {
    bool isWorn = false;    // and shows the program
    bool isTracked = false; // else the head is where it was last seen
    bool isHeard = false;   // hands reach the program, and not the headset's own menu
    Pose head;
    std::vector<EyeReport> eyes; // left, right; none: the camera on the screen shows everything
    std::array<HandReport, 2> hands;
    bool hasHandsInSight = true; // else a mouse stands for them, and nothing of them is drawn
    std::vector<FoundPlane> planes;
    bool canShowSurroundings = false;

    const HandReport& HandAt(HandSide side) const { return hands[std::size_t(side)]; }
    HandReport& HandAt(HandSide side) { return hands[std::size_t(side)]; }
};

} // namespace Engine
