/*
 * Decides whether bare hands show the gesture described, and turns the answers of successive calls
 * into events. Finger postures follow from how far the joints are from the wrist; for a single
 * hand the direction of the palm counts as well. The static check compares each answer with the
 * last one to tell start, stay and stop. The moving check takes one hand with the general
 * sensitivities and reports only after the palm has gone far enough.
 */
#include "interaction/hands/Gesture.h"

#include <cmath>
#include <utility>

using namespace Engine;

namespace {

/// Squared distances from the wrist. A thumb lacks the middle joint.
struct Reach {
    float knuckle, middle, tip;
};

Reach ReachOf(const HandReport& hand, Gesture::Finger finger) {
    using enum HandJoint;
    // The rows follow the order of Finger, whose value picks one. With the thumb's knuckle in the
    // middle column, too, IsExtended compares its knuckle with its tip.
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

// The sensitivity acts on squared distances. With 1, a tip 8 cm from the wrist and a knuckle at 9
// cm give 64 <= 81, so the finger is contracted.
bool Gesture::IsContracted(const HandReport& hand, Finger finger, float sensitivity) {
    const Reach reach = ReachOf(hand, finger);
    return reach.tip <= sensitivity * reach.knuckle;
}

// On squares, 0.6 means about 0.77 in length. With the middle joint 13 cm from the wrist, a tip at
// 17 cm gives 169 < 173.4 and is extended; one at 16 cm gives only 153.6 and isn't.
bool Gesture::IsExtended(const HandReport& hand, Finger finger, float sensitivity) {
    const Reach reach = ReachOf(hand, finger);
    return reach.middle < sensitivity * reach.tip;
}

// Gives the right hand for twoHanded as well, so callers must treat that case themselves.
const HandReport& Gesture::HandOf(const HeadsetReport& user) const {
    return user.HandAt(_handiness == Handiness::left ? HandSide::Left : HandSide::Right);
}

bool Gesture::IsShown(const HeadsetReport& user) const {
    const Sensitivity sensitivity =
        _PerFingerGestureSensitivity ? Sensitivity::PerFinger : Sensitivity::General;
    // With two hands the palms don't count, only the fingers of each.
    if (_handiness == Handiness::twoHanded)
        return Fits(user.HandAt(HandSide::Right), rightHand, sensitivity) &&
               Fits(user.HandAt(HandSide::Left), leftHand, sensitivity);
    const HandReport& hand = HandOf(user);
    return Fits(hand, oneHand, sensitivity) && FitsPalm(hand, user.head.rotation);
}

void Gesture::CheckForStaticGestureAndInvokeEvents(const HeadsetReport& user) {
    // The new answer is stored before any event is raised, so listeners see it in
    // _lastFrameGesture.
    const bool isShown = IsShown(user), wasShown = std::exchange(_lastFrameGesture, isShown);
    if (isShown)
        (wasShown ? _onGestureStay : _onGestureStart)();
    else if (wasShown)
        _onGestureStop();
}

void Gesture::CheckForMovingGestureAndInvokeEvents(const HeadsetReport& user) {
    constexpr float Way = 0.2f;
    const HandReport& hand = HandOf(user);
    const bool isShown = _handiness != Handiness::twoHanded && Fits(hand, oneHand, Sensitivity::General) &&
                         FitsPalm(hand, user.head.rotation);
    const bool wasShown = std::exchange(_lastFrameGesture, isShown);
    const Vector3 palm = hand.JointAt(HandJoint::Palm).position;
    if (!isShown) {
        // Losing the gesture drops the way gone so far; the next time it is measured from a new
        // place.
        _gestureStarted = false;
    } else if (!wasShown) {
        _gestureStarted = true;
        palmPositionVector = palm;
    } else if (_gestureStarted && glm::distance(palm, palmPositionVector) > Way) {
        _gestureStarted = false;
        _onGestureStart();
    }
}

// A hand that isn't reported with fingers never fits, even if the demand accepts any position.
bool Gesture::Fits(const HandReport& hand, const HandDemand& demand, Sensitivity sensitivity) const {
    return hand.kind == HandKind::Fingers && Fits(hand, Finger::index, demand.index, sensitivity) &&
           Fits(hand, Finger::middle, demand.middle, sensitivity) &&
           Fits(hand, Finger::ring, demand.ring, sensitivity) &&
           Fits(hand, Finger::little, demand.little, sensitivity) &&
           Fits(hand, Finger::thumb, demand.thumb, sensitivity);
}

bool Gesture::Fits(const HandReport& hand, Finger finger, const FingerDemand& demand,
                   Sensitivity sensitivity) const {
    // A finger's own value counts only in per-finger mode, and 0 there falls back to the general
    // one.
    const auto chosen = [sensitivity](float own, float general) {
        return sensitivity == Sensitivity::PerFinger && own != 0 ? own : general;
    };
    switch (demand.position) {
    case FingerPosition::contracted:
        return IsContracted(hand, finger, chosen(demand.contracted, _contractedGeneralSensitivity));
    case FingerPosition::extended:
        return IsExtended(hand, finger, chosen(demand.extended, _extendedGeneralSensitivity));
    case FingerPosition::any:
        return true;
    }
    return false;
}

// Compares directions in the head's frame, so they tilt with it: for someone looking down by 40
// degrees, a palm facing straight up in the room is 40 degrees off "up" and doesn't fit.
bool Gesture::FitsPalm(const HandReport& hand, const Quaternion& head) const {
    constexpr float Furthest = 30; // degrees
    // Where the back of the hand is then.
    constexpr Vector3 Backs[] = {{0, -1, 0}, {0, 1, 0}, {1, 0, 0}, {-1, 0, 0}, {0, 0, -1}, {0, 0, 1}};
    // Must come before the table is used, which has no entry for "any".
    if (palmRotation == PalmRotation::any)
        return true;
    const Vector3 back = hand.JointAt(HandJoint::Palm).rotation * Vector3(0, 1, 0);
    // Both vectors have length 1, so the product is the cosine of the angle between them: 25
    // degrees give 0.91 > 0.87 and fit, 35 give 0.82 and don't.
    return glm::dot(back, head * Backs[std::size_t(palmRotation)]) > std::cos(glm::radians(Furthest));
}
