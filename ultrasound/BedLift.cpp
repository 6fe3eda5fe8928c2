/*
 * Moves the bed along two ways, height and tilt, each with two sources: sticks and hand gestures
 * set a direction, room actions set an end to glide to. Each update applies the directions first,
 * and doing so drops the ends. Both sources finish in MoveTo, which keeps the limits and carries a
 * probe that nobody holds along with the bed. Moves by hand are shared on every eleventh frame and
 * once more when they stop; glides are not shared again.
 */
#include "ultrasound/BedLift.h"

#include "core/Platform.h"
#include "core/input/InputManager.h"
#include "core/settings/ZelqSettingsManager.h"
#include "interaction/hands/VRControllerManager.h"
#include "multiuser/bus/RoomActions.h"
#include "ui/services/LoadingUIManager.h"
#include "ultrasound/ProbeGrip.h"
#include "ultrasound/UltrasoundManager.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

using namespace Engine;
using Brantor::Input::InputManager;
using Brantor::Zelq::Settings::ZelqSettingsManager;

namespace Brantor::Ultrasound {

namespace {

// Reads back the angle that MoveTo sets: a turn by 10 degrees about -x takes z to (0, sin 10, cos
// 10), and atan2 makes 10 of that.
float TiltOf(const Quaternion& rotation) {
    const Vector3 feet = rotation * Vector3(0, 0, 1);
    return glm::degrees(std::atan2(feet.y, feet.z));
}

/// By the stick's up and down.
float DirectionOf(const InputAction::Context& event) {
    constexpr float Pushed = 0.5f;
    // Half a push or less counts as none; beyond it only the sign matters, so -0.6 and -1 both
    // give -1.
    return std::abs(event.vector.y) > Pushed ? std::copysign(1.0f, event.vector.y) : 0;
}

bool IsProbeHeld() {
    const Handle<UltraProbeController> probe = UltrasoundManager::Instance()->Probe;
    return probe && probe->Object().Get<ProbeGrip>()->IsHeld();
}

} // namespace

void BedLift::OnStarted() {
    _first = _top->Position();
    FollowAction(*this, RoomActions::BodyPosition, [this](const Vector3& position, const auto&...) {
        // std::clamp lets a NaN through, so such a position has to be turned away before it.
        if (IsFinite(position))
            Guide(_height, std::clamp(position.y, BodyMinHeight, BodyMaxHeight));
    });
    FollowAction(*this, RoomActions::BodyRotation, [this](const Quaternion& rotation, const auto&) {
        if (const std::optional<Quaternion> turn = Normalized(rotation))
            Guide(_tilt, std::clamp(TiltOf(*turn), -_mostTilt, _mostTilt));
    });
    if (Platform::Current()._IsVR())
        FollowHands();
}

// Each callback only sets a direction, which stays until another callback changes it; OnUpdate
// does the moving. The stick actions get no owner, so their callbacks hold a handle and do nothing
// once this component is gone.
void BedLift::FollowHands() {
    const auto move = [self = Handle(this)](Way BedLift::* way) {
        return [self, way](const InputAction::Context& event) {
            if (self)
                (self.Get()->*way).direction = DirectionOf(event);
        };
    };
    const auto stop = [self = Handle(this)](Way BedLift::* way) {
        return [self, way](const InputAction::Context&) {
            if (self)
                (self.Get()->*way).direction = 0;
        };
    };
    InputManager::SetThumbStickLeftStartedAction(move(&BedLift::_height));
    InputManager::SetThumbStickLeftStopedAction(stop(&BedLift::_height));
    InputManager::SetThumbStickRightStartedAction(move(&BedLift::_tilt));
    InputManager::SetThumbStickRightStopedAction(stop(&BedLift::_tilt));
    const Handle<VRControllerManager> hands = VRControllerManager::Instance();
    if (!hands)
        return;
    GesturesController& gestures = *hands->Gestures();
    const auto follow = [this](Event<>& gesture, Way& way, float direction) {
        // Whether the probe is held is asked when the gesture comes, not here. A hand closed
        // around the probe would otherwise move the bed.
        gesture.Add(*this,
                    [&way, direction] { way.direction = IsProbeHeld() ? 0 : direction; }); // by a fist, too
    };
    follow(gestures.LeftHandUpAction, _height, 1);
    follow(gestures.LeftHandDownAction, _height, -1);
    follow(gestures.LeftHandNoAction, _height, 0);
    follow(gestures.RightHandUpAction, _tilt, 1);
    follow(gestures.RightHandDownAction, _tilt, -1);
    follow(gestures.RightHandNoAction, _tilt, 0);
}

float BedLift::Tilt() const { return TiltOf(_top->LocalRotation()); }

Vector3 BedLift::ToFirst(const Vector3& place) const { return _first + _top->PointToLocal(place); }
Vector3 BedLift::FromFirst(const Vector3& place) const { return _top->PointToWorld(place - _first); }

void BedLift::OnUpdate(float seconds) {
    const bool isMoved = _height.direction != 0 || _tilt.direction != 0;
    // A move that stops, or is blocked halfway, may leave up to ten frames that the others haven't
    // heard of; ShareEnd sends where the bed came to rest.
    if (isMoved && UltraProbeController::CanMove() && !LoadingUIManager::IsShown())
        MoveByHand(seconds);
    else if (_framesUnsent > 0)
        ShareEnd();
    if (_height.guided || _tilt.guided)
        FollowGuide(seconds);
}

void BedLift::MoveByHand(float seconds) {
    constexpr float ShareOfSpeed = 0.25f;
    constexpr int FramesBetween = 10;
    const auto& speeds = ZelqSettingsManager::s_PlayerControllerSettings()._VRPlayerControllerSettings;
    // With a speed setting of 2 and a frame of 0.02 s, the way is 0.25 * 0.02 * 2 = 0.01.
    const float step = ShareOfSpeed * seconds;
    // Whoever moves the bed here wins over an end that came from the room; otherwise the glide
    // would pull it back.
    _height.guided = _tilt.guided = std::nullopt;
    const Matrix4 before = _top->WorldMatrix();
    MoveTo(Height() + _height.direction * speeds._MovementStrenght * step,
           Tilt() + _tilt.direction * speeds._RotationStrenght * step);
    const Handle<UltraProbeController> probe = UltrasoundManager::Instance()->Probe;
    // MoveTo clamps, so a push against a limit may change nothing; the matrices tell whether the
    // bed has really moved.
    if (probe && !IsProbeHeld() && _top->WorldMatrix() != before)
        probe->OnTakenAway();
    if (++_framesUnsent > FramesBetween)
        Share();
}

void BedLift::Guide(Way& way, float end) {
    way.guided = end;
    // Infinite seconds make the share of the way 1, so this callback brings the bed to its end in
    // one step.
    _glide.emplace(*_top, [this] { FollowGuide(std::numeric_limits<float>::infinity()); });
}

void BedLift::FollowGuide(float seconds) {
    constexpr float SecondsOfGlide = 0.1f;
    const auto next = [seconds](Way& way, float present, float near) {
        if (!way.guided)
            return present;
        // Each frame covers a share of what is left: at 0.02 s a fifth, so from 1 towards 1.5 it
        // goes to 1.1, then to 1.18. That alone would hardly ever arrive, so a small rest is
        // jumped and the end forgotten.
        const float left = *way.guided - present;
        return std::abs(left) < near ? *std::exchange(way.guided, std::nullopt)
                                     : present + left * std::min(seconds / SecondsOfGlide, 1.0f);
    };
    MoveTo(next(_height, Height(), 0.0005f), next(_tilt, Tilt(), 0.05f));
}

/// The probe lies on the body, unless somebody has it in the hand.
void BedLift::MoveTo(float height, float tilt) {
    // Both have to be read before the bed moves: they tell where on it the probe lay.
    const Matrix4 before = _top->WorldMatrix();
    const Quaternion turnBefore = _top->Rotation();
    _lift->SetLocalPosition({0, std::clamp(height, BodyMinHeight, BodyMaxHeight), 0});
    _top->SetLocalRotation(
        glm::angleAxis(glm::radians(std::clamp(tilt, -_mostTilt, _mostTilt)), Vector3(-1, 0, 0)));
    const Handle<UltraProbeController> probe = UltrasoundManager::Instance()->Probe;
    if (!probe || IsProbeHeld() || _top->WorldMatrix() == before)
        return;
    const Engine::Transform& place = probe->Transform();
    // The old matrix gives the probe's place on the bed, the new one puts it back into the world.
    // The turn is only the bed's change since before, and normalizing keeps rounding from growing
    // over many frames.
    probe->Put(_top->PointToWorld(Vector3(glm::inverse(before) * Vector4(place.Position(), 1))),
               glm::normalize(_top->Rotation() * glm::inverse(turnBefore) * place.Rotation()));
}

/// With where the probe has come on it, unless somebody has that in the hand.
void BedLift::ShareEnd() {
    Share();
    if (const Handle<UltraProbeController> probe = UltrasoundManager::Instance()->Probe;
        probe && !IsProbeHeld())
        probe->SharePose();
}

void BedLift::Share() {
    ShareAction(RoomActions::BodyPosition, BodyPosition(), {}, {});
    ShareAction(RoomActions::BodyRotation, BodyRotation(), {});
    // Without this, OnUpdate would call ShareEnd again on each frame at rest.
    _framesUnsent = 0;
}

} // namespace Brantor::Ultrasound
