#include "interaction/camera/ZoomController.h"

#include "core/settings/ZelqSettingsManager.h"
#include "engine/SceneObject.h"
#include "engine/Transform.h"
#include "interaction/camera/CameraController.h"
#include "multiuser/bus/RoomActions.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

using namespace Engine;
using Brantor::Zelq::Settings::ZelqSettingsManager;

Handle<ZoomController> ZoomController::Current() {
    const Handle<CameraController> camera = CameraController::s_Instance();
    return camera ? camera->Object().Get<ZoomController>() : nullptr;
}

float ZoomController::s_ZoomMultiplier() {
    const Handle<CameraController> camera = CameraController::s_Instance();
    if (!camera)
        return 1;
    const float threshold =
        ZelqSettingsManager::s_PlayerControllerSettings()._PcPlayerControllerSettings._ZoomThreshold;
    const float share = camera->Transform().Position().z / camera->_CameraStartPos().z;
    return std::clamp(threshold + 4 * share * share, 0.0f, 1.0f);
}

void ZoomController::ZoomListener(const Vector3& ZoomVelocity, std::optional<float> way) {
    if (way) {
        if (std::exchange(_isInStep, true))
            Advance(*way - _way);
        _way = *way;
    }
    _currentZoomVelocity = ZoomVelocity;
    _glide.emplace(Transform(), [this] { Decelerate(std::numeric_limits<float>::infinity()); });
    ResumeUpdates();
}

void ZoomController::Zoom(const Vector3& velocity) {
    ZoomListener(velocity);
    _isInStep = true; // the others go by this one's way
    ShareAction(RoomActions::Zoom, velocity, _way);
}

void ZoomController::LookFrom(float nearest, float strength) {
    _nearest = nearest;
    _ZoomStrength = strength;
}

void ZoomController::ForgetWay() {
    Stop();
    _isInStep = false;
}

void ZoomController::Stop() {
    _glide.reset();
    _currentZoomVelocity = Vector3(0);
}

void ZoomController::Follow(float way) {
    const auto share = [this] { ShareAction(RoomActions::Zoom, Vector3(0), _way); };
    Stop();
    if (!std::exchange(_isInStep, true))
        share(); // the others measure the way from here
    Advance(way);
    share();
}

void ZoomController::Decelerate(float seconds) {
    constexpr float Deceleration = 5.45f, Slowest = 0.01f;
    if (!_glide)
        return;
    // All that is left of the way when it hardly moves any more, so that it is the same with long frames.
    const float left = std::exp(-Deceleration * seconds);
    const bool isOver = glm::length(_currentZoomVelocity) * left < Slowest;
    Advance(_currentZoomVelocity.z * (isOver ? 1 : 1 - left) / Deceleration);
    _currentZoomVelocity *= left;
    if (isOver)
        Stop();
}

void ZoomController::Advance(float way) {
    constexpr float Furthest = 6;
    const Handle<CameraController> camera = Object().Get<CameraController>();
    const float before = camera->GetCurrentCameraPosition().z;
    const float nearest = std::min(before, _nearest); // a small part may have brought it further
    const float allowed = std::clamp(before + way, nearest, Furthest) - before;
    _way += allowed;
    camera->Shift({0, 0, allowed});
}
