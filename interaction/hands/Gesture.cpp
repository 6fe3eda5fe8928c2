#include "interaction/hands/Gesture.h"

#include <cmath>

using namespace Engine;

namespace {

/// Squared distances from the wrist. A thumb lacks the middle joint.
struct Reach {
    float knuckle, middle, tip;
};

Reach ReachOf(const HandReport& hand, Gesture::Finger finger) {
    using enum HandJoint;
    constexpr HandJoint Joints[][3] = {{IndexProximal, IndexIntermediate, IndexTip},
                                       {MiddleProximal, MiddleIntermediate, MiddleTip},
                                       {RingProximal, RingIntermediate, RingTip},
                                       {LittleProximal, LittleIntermediate, LittleTip},
                                       {ThumbProximal, ThumbProximal, ThumbTip}};
    const auto from = [&](HandJoint joint) {
        const Vector3 way = hand.JointAt(joint).position - hand.JointAt(Wrist).position;
        return glm::dot(way, way);
    };
    const auto& [knuckle, middle, tip] = Joints[std::size_t(finger)];
    return {from(knuckle), from(middle), from(tip)};
}

} // namespace

bool Gesture::IsContracted(const HandReport& hand, Finger finger, float sensitivity) {
    const Reach reach = ReachOf(hand, finger);
    return reach.tip <= sensitivity * reach.knuckle;
}

bool Gesture::IsExtended(const HandReport& hand, Finger finger, float sensitivity) {
    const Reach reach = ReachOf(hand, finger);
    return reach.middle < sensitivity * reach.tip;
}

bool Gesture::IsShown(const HeadsetReport& user) const {
    const HandReport &left = user.HandAt(HandSide::Left), &right = user.HandAt(HandSide::Right);
    if (_handiness == Handiness::twoHanded)
        return Fits(right, rightHand) && Fits(left, leftHand);
    const HandReport& hand = _handiness == Handiness::left ? left : right;
    return Fits(hand, oneHand) && FitsPalm(hand, user.head.rotation);
}

bool Gesture::Fits(const HandReport& hand, const HandDemand& demand) const {
    return hand.kind == HandKind::Fingers && Fits(hand, Finger::index, demand.index) &&
           Fits(hand, Finger::middle, demand.middle) && Fits(hand, Finger::ring, demand.ring) &&
           Fits(hand, Finger::little, demand.little) && Fits(hand, Finger::thumb, demand.thumb);
}

bool Gesture::Fits(const HandReport& hand, Finger finger, const FingerDemand& demand) const {
    const auto sensitivity = [this](float own, float general) {
        return _PerFingerGestureSensitivity && own != 0 ? own : general;
    };
    switch (demand.position) {
    case FingerPosition::contracted:
        return IsContracted(hand, finger, sensitivity(demand.contracted, _contractedGeneralSensitivity));
    case FingerPosition::extended:
        return IsExtended(hand, finger, sensitivity(demand.extended, _extendedGeneralSensitivity));
    case FingerPosition::any:
        return true;
    }
    return false;
}

bool Gesture::FitsPalm(const HandReport& hand, const Quaternion& head) const {
    constexpr float Furthest = 30; // degrees
    // Where the back of the hand is then.
    constexpr Vector3 Backs[] = {{0, -1, 0}, {0, 1, 0}, {1, 0, 0}, {-1, 0, 0}, {0, 0, -1}, {0, 0, 1}};
    if (palmRotation == PalmRotation::any)
        return true;
    const Vector3 back = hand.JointAt(HandJoint::Palm).rotation * Vector3(0, 1, 0);
    return glm::dot(back, head * Backs[std::size_t(palmRotation)]) > std::cos(glm::radians(Furthest));
}
