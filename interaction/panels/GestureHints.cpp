/*
 * Ties thumb gestures to the hint panels of the current module and keeps those panels in place. A
 * module change runs FollowModule, which subscribes and initializes the pair that belongs to the
 * module and hides any other. From then on the gesture events drive the icons, while OnLateUpdate
 * places the active panels frame by frame.
 */
#include "interaction/panels/GestureHints.h"

#include "core/ModuleSwitch.h"
#include "core/Session.h"

using namespace Engine;
using namespace Brantor;

void GestureHints::OnStarted() {
    ModuleSwitch::Current().OnModuleChanged.Add(*this, [this](AppModule module) { FollowModule(module); });
}

void GestureHints::Follow(const Handle<GestureUIController>& left, const Handle<GestureUIController>& right) {
    const Handle<GesturesController> gestures = Object().Get<GesturesController>();
    using Hint = GestureUIController;
    const struct {
        // A reference, so that the handler is added to the controller's own event and not to a
        // copy.
        Event<>& gesture;
        Handle<Hint> hint;
        void (Hint::*show)();
    } rows[] = {
        {gestures->LeftHandUpAction, left, &Hint::HighLightUpIcon},
        {gestures->LeftHandLeftAction, left, &Hint::HighLightLeftIcon},
        {gestures->LeftHandRightAction, left, &Hint::HighLightRightIcon},
        {gestures->LeftHandDownAction, left, &Hint::HighLightDownIcon},
        {gestures->LeftHandNoAction, left, &Hint::ClosePanel},
        {gestures->RightHandUpAction, right, &Hint::HighLightUpIcon},
        {gestures->RightHandLeftAction, right, &Hint::HighLightLeftIcon},
        {gestures->RightHandRightAction, right, &Hint::HighLightRightIcon},
        {gestures->RightHandDownAction, right, &Hint::HighLightDownIcon},
        {gestures->RightHandNoAction, right, &Hint::ClosePanel},
    };
    for (const auto& [gesture, hint, show] : rows) {
        // Follow runs again whenever the user returns to a module. Without this removal the hint
        // would be subscribed once more each time, and one gesture would call it repeatedly.
        gesture.RemoveOwner(*hint);
        gesture.Add(*hint, [hint, show] {
            if (hint->Object().IsSwitchedOn()) // else there is no model
                ((*hint).*show)();
        });
    }
}

/// They stay upright before the user's eyes, however the wrists turn, and beside the hands: above one of them
/// are the tools.
void GestureHints::OnLateUpdate(float) {
    constexpr Vector3 Beside{0.13f, 0, 0};
    const Handle<Camera> eyes = Session::Current().PlayerCamera();
    const std::pair<Handle<GestureUIController>, Vector3> places[] = {
        {_left, -Beside}, {_right, Beside}, {_leftDICOM, -Beside}, {_rightDICOM, Beside}};
    for (const auto& [hint, beside] : places) {
        if (!eyes || !hint->IsActive())
            continue;
        // The hint hangs on the hand and would turn with it, so its place and turn in the world
        // are set anew after the hand has moved.
        const Vector3 hand = hint->Transform().Parent()->Position();
        const Quaternion turn = LookAlong(hand - eyes->Transform().Position());
        // The shift is turned with the line of sight, so it goes sideways as the user sees it.
        // With the eyes at (0, 1.6, 0) and the hand at (0, 1.6, 0.5), the left hint comes to
        // (-0.13, 1.6, 0.5).
        hint->Transform().SetPosition(hand + turn * beside);
        hint->Transform().SetRotation(turn);
    }
}

void GestureHints::FollowModule(AppModule module) {
    const struct {
        AppModule module;
        const Handle<GestureUIController>&left, &right;
    } rows[] = {{AppModule::Anatomy, _left, _right}, {AppModule::Dicom, _leftDICOM, _rightDICOM}};
    // A module that is in neither row hides both pairs.
    for (const auto& [user, left, right] : rows) {
        if (module == user) {
            Follow(left, right); // all actions for gestures go between modules
            left->Initialize(true);
            right->Initialize(false);
        } else {
            left->SetControllerVisible(false);
            right->SetControllerVisible(false);
        }
    }
}
