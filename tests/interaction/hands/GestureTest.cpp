/*
 * Builds headset reports from named hand shapes and checks when a Gesture counts as shown and
 * which events it raises. No scene runs: each call gets one report, as a frame would give it. The
 * Check methods remember the previous reports, so in the last two tests the order of the shapes is
 * part of what is tested.
 */
#include "interaction/hands/Gesture.h"

#include "engine/xr/BareHand.h"

#include <gtest/gtest.h>

using namespace Engine;
using Palm = Gesture::PalmRotation;

namespace {

/// Whose both hands have this shape, with the palms down, turned by so much.
HeadsetReport UserWith(const char* shape, const Vector3& degrees = {}) {
    HeadsetReport user;
    for (const HandSide side : HandSides) {
        // Joints alone don't make a gesture; the hand must also be reported as bare fingers.
        user.HandAt(side).kind = HandKind::Fingers;
        ShapeHand(shape, side, {{0, 1.2f, 0.4f}, FromEuler(degrees)}, user.HandAt(side).joints);
    }
    return user;
}

// One finger stretched, the next three bent and the last left open, which fits the shape "point"
// but neither "open" nor "fist".
Gesture Stretched() {
    using enum Gesture::FingerPosition;
    Gesture gesture;
    gesture.oneHand = {{extended}, {contracted}, {contracted}, {contracted}, {any}};
    return gesture;
}

} // namespace

// A palm may lean a little: it still counts as down when rolled by 25 degrees, but no longer at
// 35. With Palm::any the fingers alone decide.
TEST(Gesture, IsToldByFingersAndPalm) {
    const struct {
        const char* shape;
        Vector3 degrees;
        Gesture::PalmRotation palm;
        bool isShown;
    } cases[] = {
        {"point", {0, 0, 0}, Palm::any, true},     {"open", {0, 0, 0}, Palm::any, false},
        {"fist", {0, 0, 0}, Palm::any, false},     {"point", {0, 0, 0}, Palm::down, true},
        {"point", {0, 0, 0}, Palm::up, false},     {"point", {0, 0, 25}, Palm::down, true},
        {"point", {0, 0, 35}, Palm::down, false},  {"point", {0, 0, 180}, Palm::up, true},
        {"point", {-90, 0, 0}, Palm::front, true}, {"point", {0, 0, -90}, Palm::left, true},
        {"point", {0, 0, 90}, Palm::right, true},  {"point", {90, 0, 0}, Palm::back, true},
    };
    for (const auto& [shape, degrees, palm, isShown] : cases) {
        Gesture gesture = Stretched();
        gesture.palmRotation = palm;
        EXPECT_EQ(gesture.IsShown(UserWith(shape, degrees)), isShown)
            << shape << " " << degrees.x << " " << degrees.z << " " << int(palm);
    }
}

TEST(Gesture, MayNeedBothHands) {
    Gesture gesture = Stretched();
    gesture._handiness = Gesture::Handiness::twoHanded;
    gesture.rightHand = gesture.leftHand = gesture.oneHand;
    HeadsetReport user = UserWith("point");
    EXPECT_TRUE(gesture.IsShown(user));
    // The left joints still form the shape, so the changed kind alone must end the gesture.
    user.HandAt(HandSide::Left).kind = HandKind::Controller;
    EXPECT_FALSE(gesture.IsShown(user));
}

TEST(Gesture, SensitivitiesHoldForAFingerOrForAll) {
    HeadsetReport user = UserWith("point");
    HandReport& hand = user.HandAt(HandSide::Right);
    // As far from the wrist as the knuckle is still bent.
    hand.joints[std::size_t(HandJoint::MiddleTip)] = hand.JointAt(HandJoint::MiddleProximal);
    Gesture gesture = Stretched();
    EXPECT_TRUE(gesture.IsShown(user));
    // The middle finger is now a borderline case: bent enough for the preset sensitivity, not for
    // 0.99.
    gesture._contractedGeneralSensitivity = 0.99f;
    EXPECT_FALSE(gesture.IsShown(user));
    // Now each finger's own value counts and lets the borderline finger pass. A value of 0 falls
    // back on the general 0.99, so the gesture fails again.
    gesture._PerFingerGestureSensitivity = true;
    EXPECT_TRUE(gesture.IsShown(user));
    gesture.oneHand.middle.contracted = 0; // the general one
    EXPECT_FALSE(gesture.IsShown(user));
}

// The first point gives "(", the two after it "-" each, and the first open ")". A fist before and
// a second open add nothing, and the last point begins anew.
TEST(Gesture, TellsWhenItBeginsLastsAndEnds) {
    Gesture gesture = Stretched();
    std::string trace;
    gesture._onGestureStart.Add([&] { trace += '('; });
    gesture._onGestureStay.Add([&] { trace += '-'; });
    gesture._onGestureStop.Add([&] { trace += ')'; });
    for (const char* shape : {"fist", "point", "point", "point", "open", "open", "point"})
        gesture.CheckForStaticGestureAndInvokeEvents(UserWith(shape));
    EXPECT_EQ(trace, "(--)(");
}

TEST(Gesture, AMovingOneTellsOnceHowFarTheHandHasGone) {
    Gesture gesture = Stretched();
    int times = 0;
    gesture._onGestureStart.Add([&] { ++times; });
    const auto show = [&](const char* shape, float way) {
        HeadsetReport user = UserWith(shape);
        for (JointPose& joint : user.HandAt(HandSide::Right).joints)
            joint.position.x += way;
        gesture.CheckForMovingGestureAndInvokeEvents(user);
        return times;
    };
    EXPECT_EQ(show("point", 0.1f), 0);
    EXPECT_EQ(show("point", 0.29f), 0);
    EXPECT_EQ(show("point", 0.31f), 1);
    EXPECT_EQ(show("point", 0.9f), 1);
    EXPECT_EQ(show("fist", 0.9f), 1);
    EXPECT_EQ(show("point", 0.9f), 1);
    EXPECT_EQ(show("point", 0.6f), 2);
}
