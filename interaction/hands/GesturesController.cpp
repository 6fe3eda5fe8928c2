/*
 * Recognizes in each frame, for each hand, a fist with the thumb stretched off and the direction
 * in which it points. The thumb is compared with the listed poses, turned to where the user is
 * heading, and the index of the first match is the direction. OnUpdate keeps the result in _shown
 * and raises the event for that hand and direction, or the closing one when a gesture has just
 * ended. Listeners are dropped together when the input manager asks for it.
 */
#include "interaction/hands/GesturesController.h"

#include "core/input/InputManager.h"
#include "engine/Runtime.h"
#include "engine/xr/Headset.h"
#include "interaction/hands/Gesture.h"

#include <algorithm>
#include <cmath>
#include <utility>

using namespace Engine;

namespace {

/// Nothing where the hand isn't a fist with the thumb stretched off.
std::optional<Vector3> ThumbOfFist(const HandReport& hand) {
    constexpr float Off = 0.075f; // from the bent index finger; it lies on that in a closed fist
    using enum Gesture::Finger;
    // Wrapped in a lambda because all_of passes one argument; the sensitivity keeps its default of
    // 1.
    const auto isBent = [&](Gesture::Finger finger) { return Gesture::IsContracted(hand, finger); };
    const Vector3 tip = hand.JointAt(HandJoint::ThumbTip).position;
    if (hand.kind != HandKind::Fingers ||
        !std::ranges::all_of(std::array{index, middle, ring, little}, isBent) ||
        glm::distance(tip, hand.JointAt(HandJoint::IndexIntermediate).position) < Off)
        return std::nullopt;
    // From the thumb's base to its tip, at length 1, as Recognize takes the dot product for a
    // cosine.
    return glm::normalize(tip - hand.JointAt(HandJoint::ThumbMetacarpal).position);
}

} // namespace

void GesturesController::OnCreated() {
    Brantor::Input::InputManager::s_Instance()->OnClearSubscribedActions.Add(*this,
                                                                             [this] { RemoveAllActions(); });
}

void GesturesController::RemoveAllActions() {
    for (Event<>* actions : {&RightHandDownAction, &RightHandLeftAction, &RightHandRightAction,
                             &RightHandUpAction, &RightHandNoAction, &LeftHandDownAction, &LeftHandLeftAction,
                             &LeftHandRightAction, &LeftHandUpAction, &LeftHandNoAction})
        actions->Clear();
}

// Nothing without a headset report, without such a fist, or if no pose is near enough.
std::optional<GesturesController::GestureDirection> GesturesController::Recognize(HandSide side) const {
    constexpr float Furthest = 40; // degrees
    const HeadsetReport& user = Runtime::Current().Headset().Now();
    const std::optional<Vector3> thumb = user.isHeard ? ThumbOfFist(user.HandAt(side)) : std::nullopt;
    if (!thumb)
        return std::nullopt;
    const Vector3 ahead = user.head.rotation * Vector3(0, 0, 1);
    // Only the heading of the head is kept. With its full rotation, a thumb pointing straight up
    // would seem tilted to someone looking down.
    const Quaternion body = LookAlong({ahead.x, 0, ahead.z}); // up stays up for who looks down
    const std::vector<HandPose>& poses = side == HandSide::Left ? _leftHandPoses : _rightHandPoses;
    const auto found = std::ranges::find_if(poses, [&](const HandPose& pose) {
        // Within 40 degrees, a cosine above 0.77, if the pose has length 1. Poses at right angles
        // to each other can't both match, as their cones leave 10 degrees between them.
        return glm::dot(*thumb, body * pose.thumb) > std::cos(glm::radians(Furthest));
    });
    // The place in the list becomes the direction, so the list may hold at most four poses, in the
    // order of the enumeration.
    return found == poses.end() ? std::nullopt : std::optional(GestureDirection(found - poses.begin()));
}

void GesturesController::OnUpdate(float) {
    using Self = GesturesController;
    // Rows are picked by the value of HandSide, columns by that of GestureDirection; a new order
    // in either needs the same here.
    static constexpr Event<> Self::* Actions[][4] = {{&Self::RightHandDownAction, &Self::RightHandLeftAction,
                                                      &Self::RightHandRightAction, &Self::RightHandUpAction},
                                                     {&Self::LeftHandDownAction, &Self::LeftHandLeftAction,
                                                      &Self::LeftHandRightAction, &Self::LeftHandUpAction}};
    for (const HandSide side : HandSides) {
        const auto now = Recognize(side);
        const auto before = std::exchange(_shown[std::size_t(side)], now);
        // A thumb that swings directly from UP to LEFT raises the left event next, without the
        // closing one between.
        if (now)
            (this->*Actions[std::size_t(side)][std::size_t(*now)])();
        else if (before)
            (side == HandSide::Right ? RightHandNoAction : LeftHandNoAction)();
    }
}
