/*
 * Lets a tracked hand take the probe, carry it and let it go in VR. The select buttons lead to
 * Take and Release; while _side names a hand, OnLateUpdate moves the probe with it and Rest puts
 * it onto nearby skin. The last place on the skin is remembered relative to the body, and a probe
 * released in the air is guided back there.
 */
#include "ultrasound/ProbeGrip.h"

#include "anatomy/AnatomyDataManager.h"
#include "core/Platform.h"
#include "core/input/InputManager.h"
#include "engine/SceneObject.h"
#include "engine/xr/HandLook.h"
#include "engine/xr/HeadsetRig.h"
#include "ui/services/LoadingUIManager.h"
#include "ultrasound/Skin.h"

#include <algorithm>

using namespace Engine;
using Brantor::Input::InputManager;

namespace Brantor::Ultrasound {

namespace {

const Engine::Transform& Body() { return *Anatomy::AnatomyDataManager::Instance()->_ModelHolder(); }

Handle<TrackedHand> HandAt(HandSide side) {
    const Handle<HeadsetRig> user = HeadsetRig::Current();
    return user ? user->HandAt(side) : nullptr;
}

/// With the hand pointing down at a lying body from its right side, the picture lies across the body.
Quaternion HeldBy(const TrackedHand& hand) {
    // Columns are the probe's axes as seen by the hand: its x is the hand's y, its y the hand's x,
    // and its z points against the hand's z. They form a right-handed set, which the conversion to
    // a quaternion needs.
    const glm::mat3 inHand(Vector3(0, 1, 0), Vector3(1, 0, 0), Vector3(0, 0, -1));
    return glm::normalize(hand.Transform().Rotation() * glm::quat_cast(inHand));
}

} // namespace

void ProbeGrip::OnStarted() {
    _probe = Object().Get<UltraProbeController>();
    if (!Platform::Current()._IsVR())
        return;
    _probe->OnTakenAway.Add(*this, [this] { SetHolder(std::nullopt); });
    // The actions are stored outside this object and may be called after it is gone, so they hold
    // a handle and check it first.
    const auto on = [self = Handle(this)](void (ProbeGrip::*handler)(HandSide), HandSide side) {
        return [self, handler, side](const InputAction::Context&) {
            if (self)
                (self.Get()->*handler)(side);
        };
    };
    InputManager::SetSelectRightPressDownAction(on(&ProbeGrip::Take, HandSide::Right));
    InputManager::SetSelectLeftPressDownAction(on(&ProbeGrip::Take, HandSide::Left));
    InputManager::SetSelectRightPressUpAction(on(&ProbeGrip::Release, HandSide::Right));
    InputManager::SetSelectLeftPressUpAction(on(&ProbeGrip::Release, HandSide::Left));
}

/// Close by, or pointed at.
bool ProbeGrip::IsWithinReach(const TrackedHand& hand) const {
    constexpr float Near = 0.3f, Beside = 0.07f, Middle = 0.07f; // metres; of its handle
    const Ray ray = hand.Ray();
    const Vector3 way = Transform().PointToWorld({0, 0, Middle}) - ray.origin;
    // Cut off at 0, so that a handle behind the hand doesn't count as pointed at. One that is 1 m
    // ahead is within reach at 0.05 beside the ray, but not at 0.1.
    const float along = std::max(glm::dot(way, ray.direction), 0.0f);
    return glm::length(way) < Near || glm::length(way - ray.direction * along) < Beside;
}

void ProbeGrip::Take(HandSide side) {
    const Handle<TrackedHand> hand = HandAt(side);
    if (!hand || !UltraProbeController::CanMove() || LoadingUIManager::IsShown() || !IsWithinReach(*hand))
        return;
    // A probe let go before it has touched skin returns to where it was taken. When the other hand
    // takes over, the earlier place stays.
    if (!IsHeld())
        RestHere();
    // This also calls the listener from OnStarted, which clears the holder, so SetHolder has to
    // come after it.
    _probe->OnTakenAway(); // from whatever moves it
    _probe->IsSettling = false;
    SetHolder(side);
}

void ProbeGrip::Release(HandSide side) {
    // Once the other hand has taken over, letting go with the first one changes nothing.
    if (_side != side)
        return;
    SetHolder(std::nullopt);
    if (!_isOnSkin) // it would hang in the air, where it shows nothing and the next hand has to look for it
        _probe->GuideTo(Body().PointToWorld(_rest.position),
                        glm::normalize(Body().Rotation() * _rest.rotation));
}

void ProbeGrip::SetHolder(std::optional<HandSide> side) {
    _side = side;
    const Handle<HeadsetRig> user = HeadsetRig::Current();
    if (!user)
        return;
    // Hidden hands are included, so they look right when they appear again. An empty side equals
    // neither hand, which frees both.
    for (const Handle<HandLook>& look : user->Object().FindAllInChildren<HandLook>(Inactive::Include))
        look->HoldsTool = look->Object().Get<TrackedHand>()->Side() == side;
}

void ProbeGrip::OnDisabled() { SetHolder(std::nullopt); }

void ProbeGrip::OnLateUpdate(float) {
    if (!_side)
        return;
    const Handle<TrackedHand> hand = HandAt(*_side);
    // A lost hand or a locked probe counts as letting go, so the probe also finds its way back to
    // the skin.
    if (!hand || !UltraProbeController::CanMove())
        return Release(*_side);
    Transform().SetPosition(hand->Ray().At(_beforeHand));
    Transform().SetRotation(HeldBy(*hand));
    Rest();
}

/// A hand feels no skin, so the probe stays on it while the hand sinks in, and also when it trembles away.
void ProbeGrip::Rest() {
    // The search is centred 0.065 outward from the face and reaches 0.085 both ways. So the hand
    // may sink 0.15 under the skin or lift 0.02 off it before contact is lost.
    constexpr float Above = 0.02f, Below = 0.15f, Middle = (Below - Above) / 2, Reach = (Below + Above) / 2;
    const Vector3 outward = Transform().Rotation() * Vector3(0, 0, 1), face = Transform().Position();
    const std::optional<SkinContact> skin = Skin::Near(face + outward * Middle, outward, Reach);
    _isOnSkin = skin.has_value();
    if (!skin)
        return;
    const Vector3 right = Transform().Rotation() * Vector3(1, 0, 0);
    // The probe's right without its part along the skin's outward direction, so that the width of
    // the face is laid along the surface.
    const Vector3 along = glm::normalize(right - skin->outward * glm::dot(right, skin->outward));
    Transform().SetPosition(skin->point - skin->outward * Skin::Press(*skin, along, _halfWidth));
    // Only after the probe has been moved onto the skin, so that the remembered place is the
    // contact and not the hand's position.
    RestHere();
}

void ProbeGrip::RestHere() {
    _rest = {Body().PointToLocal(Transform().Position()),
             glm::inverse(Body().Rotation()) * Transform().Rotation()};
}

} // namespace Brantor::Ultrasound
