/*
 * Turns the distance between two fingers into zoom steps. Between Begin and End, each update lets
 * CheckPinch start, carry on or drop a pinch, and then runs Decelerate. A pinch that arrives at
 * the whole body sets _hasGoneBack, which OnLateUpdate spends once the first finger is up.
 */
#include "interaction/camera/MobileZoomController.h"

#include "core/input/InputManager.h"
#include "core/util/HelperFunctions.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/ModelTransformInteractionControllerNonVrBase.h"
#include "interaction/camera/ViewportManager.h"

#include <algorithm>
#include <cmath>
#include <utility>

using namespace Engine;
using Brantor::Input::InputManager;

namespace {

Handle<MobileZoomController> s_instance;

} // namespace

Handle<MobileZoomController> MobileZoomController::s_Instance() { return s_instance; }

void MobileZoomController::OnCreated() {
    if (s_instance)
        return Destroy();
    s_instance = this;
}

Routine MobileZoomController::Begin() {
    _isInitialized = true;
    co_await NextFrame();
}

Routine MobileZoomController::End() {
    _isInitialized = false;
    _pinch.reset();
    ForgetModel();
    co_await NextFrame();
}

void MobileZoomController::OnUpdate(float seconds) {
    if (!_isInitialized)
        return;
    CheckPinch();
    Decelerate(seconds);
}

/// After the model has told the room where the fingers have left it.
void MobileZoomController::OnLateUpdate(float) {
    // The order of these tests counts: the flag stays while the finger is down, then is cleared
    // even if zooming isn't allowed, so it can't act later.
    if (InputManager::s_Touch1._IsPressent() || !std::exchange(_hasGoneBack, false) || !_CanZoom())
        return;
    if (const Handle<ViewportManager> view = ViewportManager::Instance())
        view->ResetObjectPositionAndZoom();
}

void MobileZoomController::CheckPinch() {
    constexpr float DeadZone = 4; // fingers that only move the model don't keep their distance quite
    const auto first = InputManager::s_Touch1._Finger(), second = InputManager::s_Touch2._Finger();
    const auto model = ModelTransformInteractionControllerNonVrBase::Current();
    if (!first || !second || !model || !_CanZoom() || HelperFunctions::IsWindowPressed())
        return _pinch.reset();
    // At least one pixel, so that the division and the logarithm stay finite.
    const float apart = std::max(glm::distance(first->position, second->position), 1.0f);
    if (!_pinch) {
        BeginSteps();
        const ModelPointer between((first->position + second->position) / 2.0f);
        _pinch = {apart, model->PointUnder(between).z, false, IsWholeAtEnd()};
    }
    // Small changes add up.
    if (!_pinch->counts &&
        std::abs(apart - _pinch->apart) <= Runtime::Current().Screen().AtThisDensity(DeadZone))
        return;
    _pinch->counts = true;
    const float last = std::exchange(_pinch->apart, apart);
    if (last == apart)
        return;
    // Logarithms let steps add up: from 100 to 200 pixels gives -0.69, back to 100 gives +0.69,
    // together 0.
    Follow(std::log(last / apart),
           CameraController::s_Instance()->GetCurrentCameraPosition().z - _pinch->depth);
    // Set anew with each step that counts, so fingers that spread again can take it back. A pinch
    // that began at the end doesn't set it.
    _hasGoneBack = !_pinch->wasAtEnd && IsWholeAtEnd() && HaveGoneOn();
}
