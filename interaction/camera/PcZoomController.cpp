/*
 * Turns steps of the mouse wheel into moves along its own forward direction, longer ones for
 * faster steps. `Begin` fetches the strength and registers the handler, which hands each move to
 * `Zoom`; `Decelerate` runs in every update.
 */
#include "interaction/camera/PcZoomController.h"

#include "core/input/InputManager.h"
#include "core/settings/ZelqSettingsManager.h"
#include "core/util/HelperFunctions.h"
#include "engine/Runtime.h"
#include "engine/Transform.h"

#include <algorithm>

using namespace Engine;
using Brantor::Input::CallOn;
using Brantor::Input::InputManager;
using Brantor::Zelq::Settings::ZelqSettingsManager;

namespace {

Handle<PcZoomController> s_instance;

} // namespace

Handle<PcZoomController> PcZoomController::s_Instance() { return s_instance; }

void PcZoomController::OnCreated() {
    // A second one removes itself, and the first stays the instance.
    if (s_instance)
        return Destroy();
    s_instance = this;
}

Routine PcZoomController::Begin() {
    // Read once, so a changed setting counts from the next `Begin`.
    _ZoomStrength =
        ZelqSettingsManager::s_PlayerControllerSettings()._PcPlayerControllerSettings._ZoomStrength;
    _TempSensitivity = 1;
    InputManager::SetMouseWeelAxisAction(CallOn(*this, &PcZoomController::OnWheel));
    co_await NextFrame();
}

Routine PcZoomController::End() {
    ForgetModel();
    co_await NextFrame();
}

void PcZoomController::OnWheel(const InputAction::Context& wheel) {
    constexpr float Sensitivity = 0.1f;  // faster steps count for more
    const float most = Thing() ? 3 : 10; // on the way to a thing they add up
    const float steps = wheel.vector.y;
    if (!_CanZoom() || steps == 0 || HelperFunctions::IsPointerOverUIElement(wheel.position))
        return;
    const double now = Runtime::Current().Time();
    const float pause = _lastScrollTime < 0 ? Sensitivity : float(now - _lastScrollTime);
    // A pause of 0.02 s gives 0.1 / 0.02 = 5, which a thing limits to 3. Pauses of 0.1 s or more
    // give 1, as does the first step. Without a pause the division fails, and the limit is taken.
    const float speed = pause > 0 ? std::clamp(Sensitivity / pause, 1.0f, most) : most;
    _lastScrollTime = now;

    const Vector3 forward = Transform().Rotation() * Vector3(0, 0, 1);
    Zoom(forward * steps * s_ZoomMultiplier() * speed * _ZoomStrength * _TempSensitivity, std::abs(steps));
}
