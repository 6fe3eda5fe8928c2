/*
 * Switches between the flat view and the user's room, and places the model there. ToggleAR swaps
 * the cameras and hides the model, the next tap on a found plane places and shows it, and
 * ReturnModel repeats that placement from the stored hit. Begin makes this manager the current one
 * and End withdraws it. Both go back to the flat camera without raising an event.
 */
#include "interaction/camera/ArManager.h"

#include "anatomy/AnatomyModule.h"
#include "core/input/InputManager.h"
#include "engine/Runtime.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/ModelTransformInteractionControllerNonVrBase.h"
#include "interaction/camera/ModelView.h"

#include <cmath>

using namespace Engine;
using Brantor::Anatomy::AnatomyModule;
using Brantor::Anatomy::ModelView;
using Brantor::Input::InputManager;

namespace {

struct InUse : Tracked {
    Handle<ArManager> manager;
};

// Needs an open module with a model holder, as neither is tested.
SceneObject& Model() { return *AnatomyModule::Instance()->_ModelHolder; }

} // namespace

Handle<ArManager> ArManager::Current() { return Runtime::Current().Single<InUse>()->manager; }

bool ArManager::s_IsArEnabled() { return Current() && Current()->_isEnabled; }

void ArManager::OnCreated() {
    // Losing the session while the flat view is on has no effect, because ToggleAR returns early
    // then.
    _arSession->OnLost.Add(*this, [this] { ToggleAR(false); });
}

Routine ArManager::Begin() {
    Runtime::Current().Single<InUse>()->manager = this;
    InputManager::SetLeftMouseTapAction(CallOn(*this, &ArManager::OnTapModelPlacement));
    SwitchCameras(false);
    co_await NextFrame();
}

Routine ArManager::End() {
    SwitchCameras(false);
    Runtime::Current().Single<InUse>()->manager = nullptr;
    co_await NextFrame();
}

void ArManager::SwitchCameras(bool toRoom) {
    constexpr const char *InUse = "MainCamera", *Other = "Untagged";
    _isEnabled = toRoom;
    // Any switch forgets the placement, so the model has to be placed anew, and ReturnModel does
    // nothing until then.
    _modelIsPlaced = false;
    _arSession->Object().SetActive(toRoom); // with its camera
    _arPlaneManager->SetEnabled(toRoom);
    _arPlaneManager->SetTrackablesActive(toRoom);
    _mainCamera->SetEnabled(!toRoom);
    _aRCamera->Object().SetTag(toRoom ? InUse : Other);
    _mainCamera->Object().SetTag(toRoom ? Other : InUse);
    // Others take their camera from here, so it has to change together with the tags.
    CameraController::s_Instance()->_CameraRef = toRoom ? _aRCamera : _mainCamera;
}

void ArManager::ToggleAR(bool value) {
    const bool wasEnabled = _isEnabled;
    // Only switching off twice is ignored. Switching on again hides the model and waits for a new
    // tap.
    if (!value && !wasEnabled)
        return;
    SwitchCameras(value);
    Model().SetActive(!value);
    if (value)
        return OnArEnabled();
    // Camera and model are back in place before the listeners of OnArDisabled run.
    CameraController::s_Instance()->ResetCameraTransform();
    ModelView::Instance()->ResetModelHolder();
    OnArDisabled();
}

void ArManager::OnTapModelPlacement(const ModelPointer& pointer) {
    constexpr float Furthest = 100;
    if (!_isEnabled || _modelIsPlaced || pointer.IsOnWindow())
        return;
    // Once the model is placed, taps return above, so the hit that ReturnModel needs is not
    // overwritten.
    _hit = pointer.Hit(Furthest);
    if (!_hit || !_hit->collider || _hit->collider->Object().Tag() != "ArPlane")
        return;
    PlaceModel();
    Model().SetActive(true);
    // The planes have served their purpose: they are hidden, and the search for more stops until
    // AR is switched on again.
    _arPlaneManager->SetTrackablesActive(false);
    _arPlaneManager->SetEnabled(false);
    _modelIsPlaced = true;
}

void ArManager::ReturnModel() {
    if (_modelIsPlaced)
        PlaceModel();
}

/// Upright, and facing the user.
void ArManager::PlaceModel() {
    // The model's position is its middle, so a hit on a floor at height 0 puts it at 0.9.
    constexpr Vector3 FeetToMiddle{0, 0.9f, 0};
    Engine::Transform& model = Model().Transform();
    model.SetPosition(_hit->point + FeetToMiddle);
    const Vector3 toUser = _aRCamera->Transform().Position() - model.Position();
    // Only the turn around the vertical axis is used, so a difference in height doesn't tilt the
    // model. A user towards +z gives 0 degrees, one towards +x gives 90.
    model.SetRotation(FromEuler({0, glm::degrees(std::atan2(toUser.x, toUser.z)), 0}));
    // Also undoes any scaling when ReturnModel comes here.
    model.SetLocalScale(Vector3(1));
    if (const auto control = ModelTransformInteractionControllerNonVrBase::Current())
        control->ResetTargetPosition();
}
