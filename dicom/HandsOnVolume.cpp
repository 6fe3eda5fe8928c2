/*
 * Lets a hand carry either the volume's holder or the cutting tool that is on. Grip calls OnGrab
 * itself, while Pinch passes this object to the controller's Grab; OnGrab settles what is carried
 * and keeps it in _held until OnGrabRelease. The holder's movements are shared as room actions,
 * and those that arrive make it glide. OnUpdate keeps the collider in step with the volume's
 * visibility.
 */
#include "dicom/HandsOnVolume.h"

#include "core/input/InputManager.h"
#include "dicom/DICOMCullingToolsManager.h"
#include "dicom/DICOMInfoHolder.h"
#include "interaction/hands/VRControllerManager.h"
#include "interaction/pointer/ModelLock.h"
#include "multiuser/bus/RoomActions.h"
#include "ui/services/LoadingUIManager.h"

#include <utility>

using namespace Engine;
using Brantor::Input::InputManager;

void HandsOnVolume::OnCreated() {
    _collider = Object().Add<MeshCollider>();
    _collider->SetTree(TreeOf(*Object().Get<MeshRenderer>()->Mesh()));
    // A hit counts where FirstSeen finds something along the ray, not where the ray enters the
    // mesh. The reversed ray serves as the outward direction, so a hit faces whoever points at it.
    _collider->SetSearch([volume = Object().Get<VolumeRenderedObject>()](const Ray& ray, float furthest) {
        const std::optional<float> way = volume->FirstSeen(ray, furthest);
        return way ? std::optional(TriangleTree::Hit{.distance = *way, .outward = -ray.direction})
                   : std::nullopt;
    });
    _collider->SetEnabled(false);
    // The carrier sits on the holder's object rather than on this one, so a grab moves the holder.
    _volume = DICOMInfoHolder::instance()->Object().Add<CarriedByHand>();
}

void HandsOnVolume::OnStarted() {
    ShareVolume();
    FollowGrips();
}

void HandsOnVolume::ShareVolume() {
    constexpr float Pause = 0.05f;
    _volume->SetPause(Pause);
    _volume->OnMoved.Add(*this, [this] {
        ShareAction(RoomActions::DicomDrag, _volume->Transform().Position(), _volume->Transform().Rotation());
    });
    FollowAction(*this, RoomActions::DicomDrag, [this](const Vector3& position, const Quaternion& rotation) {
        _volume->GlideTo(position, rotation);
    });
}

void HandsOnVolume::FollowGrips() {
    // The input manager keeps these callbacks, so each holds a handle and tests it when called; a
    // press after this component is gone does nothing.
    const auto on = [self = Handle(this)](void (HandsOnVolume::*act)(HandSide), HandSide side) {
        return [=](const InputAction::Context&) {
            if (self)
                (self.Get()->*act)(side);
        };
    };
    using Self = HandsOnVolume;
    InputManager::SetSelectRightHoldAction(on(&Self::Grip, HandSide::Right));
    InputManager::SetSelectLeftHoldAction(on(&Self::Grip, HandSide::Left));
    InputManager::SetTriggerRightHoldStartedAction(on(&Self::Pinch, HandSide::Right));
    InputManager::SetTriggerLeftHoldStartedAction(on(&Self::Pinch, HandSide::Left));
    InputManager::SetSelectRightPressUpAction(Brantor::Input::CallOn(*this, &HandsOnVolume::OnGrabRelease));
    InputManager::SetSelectLeftPressUpAction(Brantor::Input::CallOn(*this, &HandsOnVolume::OnGrabRelease));
}

void HandsOnVolume::Grip(HandSide side) {
    const Handle<Vit_VRInteractorController> hand = Vit_VRInteractorController::Of(side);
    const bool isFist = VRControllerManager::InputMode() == HandKind::Fingers; // which moves the model
    if (!hand || !hand->IsActive() || isFist || ModelLock::IsLocked(ModelControl::Interact))
        return;
    const std::optional<PickHit>& hit = hand->Object().Get<TrackedHand>()->ModelHit();
    // A tool can be gripped wherever the hand points. Without one, the nearest model hit has to be
    // this very collider.
    if (DICOMCullingToolsManager::Instance()->ToolForHands() || (hit && hit->collider == _collider))
        OnGrab(hand->Transform());
}

void HandsOnVolume::Pinch(HandSide side) {
    const Handle<Vit_VRInteractorController> hand = Vit_VRInteractorController::Of(side);
    if (hand && hand->IsActive() && !ModelLock::IsLocked(ModelControl::Interact) &&
        DICOMCullingToolsManager::Instance()->ToolForHands() &&
        !hand->Object().Get<TrackedHand>()->HitDistance())
        hand->Grab(this);
}

void HandsOnVolume::OnGrab(Engine::Transform& controller) {
    if (_IsGrabed() || LoadingUIManager::IsShown() || !NetworkManager::Instance()->CheckNet())
        return;
    const Handle<CarriedByHand> tool = DICOMCullingToolsManager::Instance()->ToolForHands();
    // The lock on moving concerns the volume alone: with a tool on, the grab goes ahead.
    if (!tool && ModelLock::IsLocked(ModelControl::Move))
        return;
    DICOMCullingToolsManager::Instance()->CutByTool(); // somebody else may have put it away
    _held = tool ? tool : _volume;
    _held->OnGrab(controller);
}

void HandsOnVolume::OnGrabRelease() {
    // _held is emptied before the release, so a further call, as from OnDisabled after the button
    // was let go, finds nothing to do.
    if (const Handle<CarriedByHand> held = std::exchange(_held, nullptr))
        held->OnGrabRelease();
}

/// Only what is seen can be pointed at.
void HandsOnVolume::OnUpdate(float) {
    // Whoever loses the entitlement in the middle of a grab lets go at the next update.
    if (_held && !NetworkManager::Instance()->IsEntitled())
        OnGrabRelease();
    const bool isSeen = DICOMInfoHolder::instance()->IsDICOM_Visible();
    if (_collider->IsEnabled() != isSeen)
        _collider->SetEnabled(isSeen);
}
