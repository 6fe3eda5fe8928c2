#include "engine/xr/BareHand.h"

#include <algorithm>
#include <cmath>

namespace Engine {

namespace {

/// A right hand of middling size with the palm down: x to the little finger, y out of its back, z along the
/// fingers. A left one is its mirror image.
constexpr struct Finger {
    HandJoint first; // the metacarpal; the others follow it
    float startX, startY, startZ;
    float knuckleX, knuckleY, knuckleZ;
    std::array<float, 3> lengths; // from the knuckle on
} Fingers[] = {
    {HandJoint::IndexMetacarpal, -0.018f, 0, 0.020f, -0.028f, 0, 0.094f, {0.042f, 0.025f, 0.022f}},
    {HandJoint::MiddleMetacarpal, -0.004f, 0.001f, 0.020f, -0.006f, 0.002f, 0.097f, {0.046f, 0.029f, 0.023f}},
    {HandJoint::RingMetacarpal, 0.010f, 0, 0.020f, 0.015f, 0, 0.091f, {0.042f, 0.027f, 0.023f}},
    {HandJoint::LittleMetacarpal, 0.022f, -0.002f, 0.019f, 0.034f, -0.005f, 0.081f, {0.033f, 0.020f, 0.021f}},
};
constexpr float Radii[] = {0.011f, 0.010f, 0.009f, 0.0085f, 0.0075f}; // from the metacarpal to the tip

/// How far each finger is bent, from 0 to 1; index first.
struct Shape {
    std::string_view name;
    std::array<float, 4> bent;
    enum class Thumb { Beside, Across, ToIndex, Up } thumb;
};
constexpr Shape Shapes[] = {
    {"open", {0.05f, 0.04f, 0.05f, 0.08f}, Shape::Thumb::Beside},
    {"fist", {0.95f, 0.97f, 0.98f, 1}, Shape::Thumb::Across},
    {"point", {0.03f, 0.95f, 0.97f, 1}, Shape::Thumb::Across},
    {"pinch", {0.52f, 0.30f, 0.25f, 0.22f}, Shape::Thumb::ToIndex},
    {"thumb", {0.95f, 0.97f, 0.98f, 1}, Shape::Thumb::Up},
};

Quaternion Bend(float degrees) { return FromEuler({degrees, 0, 0}); }

void ShapeFinger(const Finger& finger, float bent, HandJoints& joints) {
    constexpr float Furthest[] = {82, 100, 62}; // degrees at each joint
    const Vector3 start(finger.startX, finger.startY, finger.startZ);
    Vector3 place(finger.knuckleX, finger.knuckleY, finger.knuckleZ);
    JointPose* joint = &joints[std::size_t(finger.first)];
    Quaternion turn = LookAlong(place - start);
    *joint = {{start, turn}, Radii[0]};
    for (std::size_t i = 0; i < 3; ++i) {
        turn = turn * Bend(Furthest[i] * bent);
        *++joint = {{place, turn}, Radii[i + 1]};
        place += turn * Vector3(0, 0, finger.lengths[i]);
    }
    *++joint = {{place, turn}, Radii[4]};
}

/// Through its two joints to where its tip shall be.
void ShapeThumb(Shape::Thumb thumb, HandJoints& joints) {
    const auto at = [&](HandJoint joint) { return joints[std::size_t(joint)].position; };
    const Vector3 start(-0.020f, -0.010f, 0.022f);
    Vector3 tip(-0.082f, -0.012f, 0.098f), bow(-0.012f, 0, 0);
    if (thumb == Shape::Thumb::ToIndex) {
        tip = at(HandJoint::IndexTip) + Vector3(-0.004f, -0.006f, -0.002f);
        bow = {-0.014f, -0.012f, 0};
    } else if (thumb == Shape::Thumb::Across) {
        tip = at(HandJoint::MiddleIntermediate) + Vector3(-0.004f, -0.018f, -0.012f);
        bow = {-0.022f, -0.010f, 0.004f};
    } else if (thumb == Shape::Thumb::Up) {
        tip = {-0.105f, 0.010f, 0.062f};
    }
    const Vector3 places[] = {start, glm::mix(start, tip, 0.42f) + bow,
                              glm::mix(start, tip, 0.74f) + bow * 0.7f, tip};
    for (std::size_t i = 0; i < 4; ++i) {
        const Vector3 along = i < 3 ? places[i + 1] - places[i] : places[3] - places[2];
        joints[std::size_t(HandJoint::ThumbMetacarpal) + i] = {{places[i], LookAlong(along)},
                                                               Radii[i == 0 ? 0 : i + 1] * 1.15f};
    }
}

/// Of an axis-aligned mirror at x = 0.
Pose Mirrored(const Pose& pose) {
    const Quaternion& turn = pose.rotation;
    return {pose.position * Vector3(-1, 1, 1), {turn.w, turn.x, -turn.y, -turn.z}};
}

float Share(float value, float none, float all) {
    return std::clamp((value - none) / (all - none), 0.0f, 1.0f);
}

} // namespace

bool ShapeHand(std::string_view name, HandSide side, const Pose& wrist, HandJoints& joints) {
    const auto shape = std::ranges::find(Shapes, name, &Shape::name);
    if (shape == std::end(Shapes))
        return false;
    joints[std::size_t(HandJoint::Wrist)] = {{}, 0.022f};
    joints[std::size_t(HandJoint::Palm)] = {{{0.002f, 0, 0.055f}, {1, 0, 0, 0}}, 0.02f};
    for (std::size_t i = 0; i < std::size(Fingers); ++i)
        ShapeFinger(Fingers[i], shape->bent[i], joints);
    ShapeThumb(shape->thumb, joints);
    for (JointPose& joint : joints)
        static_cast<Pose&>(joint) = wrist * (side == HandSide::Left ? Mirrored(joint) : joint);
    return true;
}

void ReadFingers(HandReport& hand, HandSide side, const Pose& head) {
    const auto at = [&](HandJoint joint) { return hand.JointAt(joint).position; };
    // Between the tips, from bone to bone.
    constexpr float Apart = 0.045f, Together = 0.014f;
    hand.trigger = Share(glm::distance(at(HandJoint::ThumbTip), at(HandJoint::IndexTip)), Apart, Together);

    constexpr float Straight = 0.10f, Closed = 0.055f; // from the tips to the palm
    const Vector3 palm = at(HandJoint::Palm);
    hand.squeeze = 1;
    for (const HandJoint tip :
         {HandJoint::IndexTip, HandJoint::MiddleTip, HandJoint::RingTip, HandJoint::LittleTip})
        hand.squeeze = std::min(hand.squeeze, Share(glm::distance(at(tip), palm), Straight, Closed));

    hand.grip = hand.JointAt(HandJoint::Palm);
    // A hand that pinches shakes its fingers, but not the line from the shoulder to its knuckle.
    const Vector3 ahead = head.rotation * Vector3(0, 0, 1);
    const Quaternion body = LookAlong(Vector3(ahead.x, 0, ahead.z) + head.rotation * Vector3(0, 1e-3f, 0));
    const Vector3 shoulder =
        head.position + body * Vector3(side == HandSide::Right ? 0.16f : -0.16f, -0.2f, -0.05f);
    const Vector3 knuckle = at(HandJoint::IndexProximal);
    const Quaternion straight = LookAlong(knuckle - shoulder);
    const Vector3 up =
        glm::conjugate(straight) * (hand.grip.rotation * Vector3(0, 1, 0)); // turns with the wrist
    hand.aim = {knuckle, straight * glm::angleAxis(std::atan2(-up.x, up.y), Vector3(0, 0, 1))};
}

} // namespace Engine
