#include "interaction/camera/MobileZoomController.h"

#include "core/input/InputManager.h"
#include "core/settings/ZelqSettingsManager.h"
#include "core/util/HelperFunctions.h"
#include "engine/Transform.h"
#include "multiuser/bus/NetworkManager.h"

#include <utility>

using namespace Engine;
using Brantor::Input::InputManager;
using Brantor::Zelq::Settings::ZelqSettingsManager;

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
    _ZoomStrength =
        ZelqSettingsManager::s_PlayerControllerSettings()._MobilePlayerControllerSettings._ZoomStrength;
    _isInitialized = true;
    co_await NextFrame();
}

Routine MobileZoomController::End() {
    _isInitialized = false;
    Stop();
    _nearest = NearestToBody;
    co_await NextFrame();
}

void MobileZoomController::OnUpdate(float seconds) {
    if (!_isInitialized)
        return;
    CheckPinch();
    Decelerate(seconds);
}

void MobileZoomController::CheckPinch() {
    constexpr float StepsPerPixel = 0.1f, DeadZone = 0.8f;
    if (!_CanZoom() || HelperFunctions::IsPointerOverUIElement())
        return;
    const auto first = InputManager::s_Touch1._Finger(), second = InputManager::s_Touch2._Finger();
    if (!first || !second) {
        if (std::exchange(_lastFrameTouchesDifference, Vector2(0)) != Vector2(0))
            Halt(); // what others in the room do goes on
        return;
    }
    const Vector2 difference = first->position - second->position;
    const float change = (glm::length(difference) - glm::length(_lastFrameTouchesDifference)) * StepsPerPixel;
    if (std::abs(change) <= DeadZone) {
        _lastFrameTouchesDifference = Vector2(0);
        return Halt();
    }
    Vector3 velocity = _currentZoomVelocity;
    if (_lastFrameTouchesDifference != Vector2(0))
        velocity =
            Transform().Rotation() * Vector3(0, 0, change > 0 ? 1 : -1) * s_ZoomMultiplier() * _ZoomStrength;
    _lastFrameTouchesDifference = difference;
    Zoom(velocity);
}
