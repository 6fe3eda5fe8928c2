/*
 * Moves the camera along z with a velocity that dies away. Zoom starts it here and shares it with
 * the room, while ZoomListener only starts it, so a zoom from the room isn't sent back. Decelerate
 * does the moving and has to be called in each frame.
 */
#include "interaction/ZoomController.h"

#include "core/Platform.h"
#include "core/settings/ZelqSettingsManager.h"
#include "engine/Transform.h"
#include "interaction/CameraController.h"
#include "multiuser/bus/RoomActions.h"

#include <algorithm>

using namespace Engine;
using Brantor::Zelq::Settings::ZelqSettingsManager;

float ZoomController::s_ZoomMultiplier() {
    const Handle<CameraController> camera = CameraController::s_Instance();
    if (!camera)
        return 1;
    const auto& settings = ZelqSettingsManager::s_PlayerControllerSettings();
    const float threshold = Brantor::Platform::Current()._IsMobile()
                                ? settings._MobilePlayerControllerSettings._ZoomThreshold
                                : settings._PcPlayerControllerSettings._ZoomThreshold;
    const float share = camera->Transform().Position().z / camera->_CameraStartPos().z;
    // With a threshold of 0.1, a camera at a quarter of its start distance gives 0.1 + 4 * 0.0625
    // = 0.35. At half the distance the sum is 1.1, which is cut to 1.
    return std::clamp(threshold + 4 * share * share, 0.0f, 1.0f);
}

void ZoomController::ZoomListener(const Vector3& ZoomVelocity) {
    _currentZoomVelocity = ZoomVelocity;
    _IsZooming = true;
    ResumeUpdates();
}

void ZoomController::Zoom(const Vector3& velocity) {
    ZoomListener(velocity);
    ShareAction(RoomActions::Zoom, velocity);
}

// The nearest place must not be above 6, the far limit in Decelerate, because std::clamp needs its
// limits in order.
void ZoomController::LookFrom(float nearest, float strength) {
    _nearest = nearest;
    _ZoomStrength = strength;
}

void ZoomController::Stop() {
    _IsZooming = false;
    _currentZoomVelocity = Vector3(0);
}

void ZoomController::Decelerate(float seconds) {
    constexpr float Deceleration = 5, Furthest = 6, Slowest = 0.01f;
    if (!_IsZooming)
        return;
    // A frame of 0.02 seconds leaves 0.9 of the velocity; from 0.2 seconds on nothing is left.
    _currentZoomVelocity *= std::max(1 - Deceleration * seconds, 0.0f); // after a long frame it stands still
    Vector3 place = Transform().Position();
    place.z = std::clamp(place.z + _currentZoomVelocity.z * seconds, _nearest, Furthest);
    Transform().SetPosition(place);
    // Shrinking by a factor rarely reaches zero, so a small rest counts as standing still.
    if (glm::length(_currentZoomVelocity) < Slowest)
        Stop();
}
