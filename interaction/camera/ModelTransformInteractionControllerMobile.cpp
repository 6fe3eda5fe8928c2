/*
 * Turns touches into changes of the model's pose, frame by frame, between the start and the end of
 * its module. Turning is checked in the normal update and moving in the late one, when the
 * camera's distance is settled. Both change the model here at once but tell the room only after
 * several steps, which they count together; what remains is sent when the first finger is lifted.
 */
#include "interaction/camera/ModelTransformInteractionControllerMobile.h"

#include "anatomy/AnatomyModule.h"
#include "core/input/InputManager.h"
#include "core/settings/ZelqSettingsManager.h"
#include "core/util/HelperFunctions.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "interaction/camera/ZoomController.h"
#include "multiuser/bus/NetworkManager.h"

#include <algorithm>

using namespace Engine;
using Brantor::Anatomy::AnatomyModule;
using Brantor::Anatomy::ModelModes;
using Brantor::Input::InputManager;
using Brantor::Zelq::Settings::ZelqSettingsManager;

namespace {

Handle<ModelTransformInteractionControllerMobile> s_instance;

/// In a window that has only some of the display, the same drag turns the model less.
float ShareOfDisplay() {
    // Compares diagonals: a window of 960 x 540 on a display of 1920 x 1080 gives 0.5.
    const Screen& screen = Runtime::Current().Screen();
    // Browsers may count the display in larger units.
    return std::min(glm::length(screen.Size()) / glm::length(screen.DisplaySize()), 1.0f);
}

} // namespace

Handle<ModelTransformInteractionControllerMobile> ModelTransformInteractionControllerMobile::s_Instance() {
    return s_instance;
}

void ModelTransformInteractionControllerMobile::OnCreated() {
    // A second controller removes itself and leaves the first one registered.
    if (s_instance)
        return Destroy();
    s_instance = this;
}

Routine ModelTransformInteractionControllerMobile::Begin() {
    const auto& settings = ZelqSettingsManager::s_PlayerControllerSettings()._MobilePlayerControllerSettings;
    // Read once, so a changed setting takes effect at the next start.
    _rotationStrength = settings._RotationStrenght;
    BecomeCurrent();
    FollowRoom();
    // Set last, since both updates do nothing until then.
    _isInitialized = true;
    co_await NextFrame();
}

Routine ModelTransformInteractionControllerMobile::End() {
    _isInitialized = false;
    s_instance = nullptr;
    co_await NextFrame();
}

void ModelTransformInteractionControllerMobile::OnUpdate(float seconds) {
    if (!_isInitialized)
        return;
    // The counter is cleared only once the first finger is gone, because the exchange isn't
    // reached before. A count of zero means there is nothing left to send.
    if (!InputManager::s_Touch1._IsPressent() && std::exchange(netcounter, 0) > 0) { // the last steps
        ShareTurn();
        ShareMove();
    }
    CheckTurn(seconds);
}

/// After the pinch has brought the camera nearer.
void ModelTransformInteractionControllerMobile::OnLateUpdate(float) {
    if (_isInitialized)
        CheckMove();
}

void ModelTransformInteractionControllerMobile::CheckMove() {
    constexpr int StepsBetweenShares = 2;
    const auto first = InputManager::s_Touch1._Finger(), second = InputManager::s_Touch2._Finger();
    const Handle<AnatomyModule> module = AnatomyModule::Instance();
    // Tools need one finger only. Two move and zoom at once, and may do both or nothing.
    if (!first || !second || !ZoomController::_CanZoom() || !NetworkManager::Instance()->CheckNet() ||
        (module && module->ModelMode() == ModelModes::Diagram) || HelperFunctions::IsWindowPressed())
        return _held.reset();
    // Fingers at (100, 200) and (300, 400) act as one pointer at (200, 300).
    const ModelPointer between((first->position + second->position) / 2.0f);
    // Taken once per grip and kept in the model's space, so the same spot stays between the
    // fingers while they move and zoom.
    if (!_held)
        _held = Transform().PointToLocal(PointUnder(between));
    // Steps that move nothing aren't counted. The counter passes 0 and 1 and shares at 2, which is
    // the third step.
    if (!Bring(*_held, between) || netcounter++ < StepsBetweenShares)
        return;
    netcounter = 0;
    ShareMove();
}

void ModelTransformInteractionControllerMobile::CheckTurn(float seconds) {
    constexpr int StepsBetweenShares = 5;
    constexpr float Delay = 0.1f; // a second finger may follow
    const auto first = InputManager::s_Touch1._Finger();
    if (!first || InputManager::s_Touch2._IsPressent() || !_CanRotate() ||
        HelperFunctions::IsWindowPressed()) {
        // Each new touch must wait out the delay again, and must not be compared with the place
        // where the last one ended.
        _rotateTimer = 0;
        _lastFrameTouch1Pos = Vector2(0);
        return;
    }
    // The position is also followed during the delay, so the model doesn't jump when turning
    // begins.
    const Vector2 last = std::exchange(_lastFrameTouch1Pos, first->position);
    const bool isTurning =
        last != Vector2(0) && _rotateTimer >= Delay && NetworkManager::Instance()->CheckNet();
    // Time counts even while the finger rests, so a drag after a long press starts at once.
    _rotateTimer += seconds;
    if (!isTurning || last == first->position)
        return;
    // The same drag turns as far at every frame rate, and on every screen.
    const float strength = _rotationStrength / 60 / Runtime::Current().Screen().AtThisDensity(1);
    // A drag of 10 pixels to the right gives -10; with a strength of 0.2 and half the display,
    // that is a turn of -1 degree. The share of the display matters only while there is no target.
    const Vector2 turn = (last - first->position) * strength * (NullTarget ? ShareOfDisplay() : 1);
    Turn(turn.x, turn.y);
    // Shares at the sixth step, less often than moves.
    if (netcounter++ < StepsBetweenShares)
        return;
    netcounter = 0;
    ShareTurn();
}
