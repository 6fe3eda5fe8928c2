/*
 * Reports what a script has written into `report`, as if a headset had measured it. Update copies
 * the whole of it and then changes the copy alone: it adds the eyes, and works out each
 * controller's grip or each bare hand's joints. The script's own values thus stay as they were
 * set, from frame to frame.
 */
#include "engine/xr/ScriptedHeadset.h"

#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/xr/BareHand.h"

#include <glm/gtc/matrix_transform.hpp>

namespace Engine {

ScriptedHeadset::ScriptedHeadset() {
    report.isWorn = report.isTracked = report.isHeard = true;
    report.canShowSurroundings = true;
    report.head.position = {0, 1.6f, 0};
    for (const HandSide side : HandSides) {
        HandReport& hand = report.HandAt(side);
        hand.kind = HandKind::Controller;
        hand.grip = {{side == HandSide::Right ? 0.25f : -0.25f, 0.9f, 0.2f}, FromEuler({60, 0, 0})};
        hand.aim = hand.grip;
    }
}

void ScriptedHeadset::Update(HeadsetReport& told) {
    constexpr float BetweenEyes = 0.063f, HighAngle = 90;
    // Each eye has half the width: a screen of 1600 x 900 gives 800 x 900.
    const Vector2 eye = Runtime::Current().Screen().Size() * Vector2(0.5f, 1);
    const Matrix4 projection = glm::perspectiveLH_NO(glm::radians(HighAngle), eye.x / eye.y, 0.05f, 1000.0f);
    told = report;
    // While it is taken off, it isn't heard, whatever the script says.
    told.isHeard = report.isHeard && report.isWorn;
    told.eyes.clear();
    for (const float side : {-0.5f, 0.5f})
        told.eyes.push_back({report.head * Pose{{side * BetweenEyes, 0, 0}}, projection});
    for (const HandSide side : HandSides) {
        HandReport& hand = told.HandAt(side);
        if (hand.kind == HandKind::Controller) // as most of them lie in the fist
            hand.grip = hand.aim * Pose{{0, -0.016f, -0.05f}, FromEuler({-45, 0, 0})};
        if (hand.kind != HandKind::Fingers)
            continue;
        ShapeHand(shapes[std::size_t(side)], side, hand.grip, hand.joints);
        // Kept aside, since ReadFingers is given the whole hand to fill in.
        const Pose aim = hand.aim;
        ReadFingers(hand, side, told.head);
        hand.aim = aim; // along the wrist, so that one can tell where that is
    }
}

} // namespace Engine
