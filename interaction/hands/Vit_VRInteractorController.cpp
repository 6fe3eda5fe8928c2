/*
 * Turns a tracked hand's ray and trigger into hovering, selecting and grabbing. Begin ties the
 * trigger of the hand's side to PullTrigger, HoldTrigger and ForceGrabEnd, while OnUpdate moves
 * the hover. They share `_held`: as long as it is grabbed, the hover stands still and further
 * presses and holds do nothing.
 */
#include "interaction/hands/Vit_VRInteractorController.h"

#include "core/input/InputManager.h"
#include "engine/Runtime.h"
#include "engine/SceneObject.h"
#include "engine/xr/HandSwitch.h"
#include "interaction/hands/InnerLayer.h"
#include "interaction/hands/VRControllerManager.h"
#include "interaction/pointer/ModelLock.h"
#include "interaction/selection/ISelectable.h"
#include "multiuser/bus/NetworkManager.h"
#include "ui/headset/StandsBeforeUser.h"
#include "ui/services/LoadingUIManager.h"

#include <utility>

using namespace Engine;
using Brantor::Input::CallOn;
using Brantor::Input::InputManager;

Handle<Vit_VRInteractorController> Vit_VRInteractorController::Of(HandSide side) {
    const Handle<VRControllerManager> hands = VRControllerManager::Instance();
    return hands ? hands->GetVit_VRInteractorControllerByHandiness(side) : nullptr;
}

void Vit_VRInteractorController::OnCreated() {
    _hand = Object().Get<TrackedHand>();
    Require(bool(_hand), "An interactor stands beside its hand");
}

Routine Vit_VRInteractorController::Begin() {
    if (const Handle<HandSwitch> hands = Object().FindInParents<HandSwitch>())
        hands->Install(_hand->Side(), _hand->Kind(), Object());
    const bool isRight = _hand->Side() == HandSide::Right;
    using Self = Vit_VRInteractorController;
    (isRight ? InputManager::SetTriggerRightPressDownAction
             : InputManager::SetTriggerLeftPressDownAction)(CallOn(*this, &Self::PullTrigger));
    (isRight ? InputManager::SetTriggerRightHoldStartedAction
             : InputManager::SetTriggerLeftHoldStartedAction)(CallOn(*this, &Self::HoldTrigger));
    (isRight ? InputManager::SetTriggerRightPressUpAction
             : InputManager::SetTriggerLeftPressUpAction)(CallOn(*this, &Self::ForceGrabEnd));
    _isInitialized = true;
    co_await NextFrame();
}

Routine Vit_VRInteractorController::End() {
    // What is held must be let go here as well, because no trigger release may follow once this
    // has ended.
    OnDisabled();
    _isInitialized = false;
    co_await NextFrame();
}

void Vit_VRInteractorController::OnDisabled() {
    ForceGrabEnd();
    _hovering.MoveTo(nullptr);
}

bool Vit_VRInteractorController::CanInteract() const {
    // This lock bars everything. ModelControl::Select, which the trigger methods ask about
    // themselves, bars only selecting and taking selectable parts.
    return _isInitialized && IsActive() && _hand->IsTracked() && !LoadingUIManager::IsShown() &&
           !ModelLock::IsLocked(ModelControl::Interact);
}

void Vit_VRInteractorController::OnUpdate(float) {
    // A hand that loses tracking in the middle of a grab lets go here. Repeating this on later
    // frames does no harm, since `_held` is null by then.
    if (!CanInteract())
        return OnDisabled();
    if (!_IsGrabbing())
        _hovering.MoveTo(GetFrom<IHoverable>(Pointed()));
}

Handle<SceneObject> Vit_VRInteractorController::Pointed() const {
    const std::optional<PickHit>& hit = _hand->ModelHit();
    if (!hit || !hit->collider)
        return nullptr;
    // Only after the model is hit does a second cast look at the inner layer alone. Its hit wins
    // without a comparison of distances, so an inner thing can be pointed at through what encloses
    // it.
    const auto inner = Runtime::Current().Single<Picking>()->Cast(_hand->Ray(), 1u << InnerLayer);
    return (inner ? *inner : *hit).collider->Object();
}

void Vit_VRInteractorController::PullTrigger() {
    const Handle<ISelectable> part = GetFrom<ISelectable>(Pointed());
    if (!part || !CanInteract() || _IsGrabbing() || ModelLock::IsLocked(ModelControl::Select))
        return;
    // A press on a selected part deselects it, without asking the network. OnDeselect may leave it
    // selected or destroy it, hence the second look at `part` before the windows are called.
    if (part->_IsSelected()) {
        part->OnDeselect(false);
        const Handle<StandsBeforeUser> windows = StandsBeforeUser::Current();
        if (windows && part && part->_IsSelected()) // he asks for it once more
            windows->ComeAlong();
    } else if (NetworkManager::Instance()->CheckNet()) {
        part->OnSelect();
    }
}

void Vit_VRInteractorController::HoldTrigger() {
    if (!CanInteract() || _IsGrabbing())
        return;
    const Handle<SceneObject> pointed = Pointed();
    const Handle<ISelectable> part = GetFrom<ISelectable>(pointed);
    const bool isTaken = part && ModelLock::IsLocked(ModelControl::Select); // by a tool
    // The model comes first, and the interface gets its turn when nothing there could be grabbed.
    // A part under the select lock is passed over without a try.
    if (isTaken || !Grab(GetFrom<IGrabbable>(pointed))) {
        Grab(GetFrom<IGrabbable>(_hand->InterfaceHit()));
        return;
    }
    // Selected only after the grab has succeeded, so a refused grab leaves the selection as it
    // was.
    if (part && !part->_IsSelected())
        part->OnSelect();
}

bool Vit_VRInteractorController::Grab(Handle<IGrabbable> grabbable) {
    // What another hand holds already is refused, so a thing has one holder at a time.
    if (!grabbable || grabbable->_IsGrabed())
        return false;
    grabbable->OnGrab(Transform()); // which may refuse
    _held = grabbable;
    // Asks the object again, because OnGrab returns nothing that would tell of a refusal.
    return _IsGrabbing();
}

void Vit_VRInteractorController::ForceGrabEnd() {
    // `_held` is emptied before the release, so a call that comes back here from OnGrabRelease
    // finds nothing to release twice.
    if (const Handle<IGrabbable> held = std::exchange(_held, nullptr); held && held->_IsGrabed())
        held->OnGrabRelease();
}
