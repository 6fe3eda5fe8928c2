/*
 * Turns and moves the model with the mouse. Begin reads the strengths and binds the mouse buttons
 * to callbacks that switch two flags; OnUpdate reads the flags each frame and applies the
 * pointer's way. Starting one movement ends the other, so the two flags are not set together. The
 * room gets the pose at intervals during a drag and once more when it ends.
 */
#include "interaction/camera/ModelTransformInteractionControllerPC.h"

#include "core/input/InputManager.h"
#include "core/settings/ZelqSettingsManager.h"
#include "core/util/HelperFunctions.h"
#include "engine/Runtime.h"
#include "multiuser/bus/NetworkManager.h"

using namespace Engine;
using Brantor::Input::CallOn;
using Brantor::Input::InputManager;
using Brantor::Zelq::Settings::ZelqSettingsManager;

namespace {

Handle<ModelTransformInteractionControllerPC> s_instance;

struct Focus : Tracked {
    bool isOnPart = false;
};

} // namespace

Handle<ModelTransformInteractionControllerPC> ModelTransformInteractionControllerPC::s_Instance() {
    return s_instance;
}

bool& ModelTransformInteractionControllerPC::s_HasFocusedPart() {
    return Runtime::Current().Single<Focus>()->isOnPart;
}

void ModelTransformInteractionControllerPC::OnCreated() {
    if (s_instance)
        return Destroy();
    s_instance = this;
}

Routine ModelTransformInteractionControllerPC::Begin() {
    const auto& settings = ZelqSettingsManager::s_PlayerControllerSettings()._PcPlayerControllerSettings;
    _moveStrength = settings._MoveStrength;
    _rotationStrength = settings._RotationStrenght;
    _TempSensitivity = 1;
    s_HasFocusedPart() = false;
    BecomeCurrent();

    using Self = ModelTransformInteractionControllerPC;
    InputManager::SetLeftMouseHoldStartedAction(CallOn(*this, &Self::BeginTurn));
    InputManager::SetLeftMouseHoldStopedAction(CallOn(*this, &Self::EndTurn));
    InputManager::SetMiddleMouseHoldStartedAction(CallOn(*this, &Self::BeginMove));
    InputManager::SetMiddleMouseHoldStopedAction(CallOn(*this, &Self::EndMove));
    InputManager::SetRightMousePressDownAction(CallOn(*this, &Self::BeginMove));
    InputManager::SetRightMousePressUpAction(CallOn(*this, &Self::EndMove));
    FollowRoom();
    isInitialized = true;
    co_await NextFrame();
}

Routine ModelTransformInteractionControllerPC::End() {
    _IsInteractionBlocked = nullptr;
    isInitialized = false;
    s_instance = nullptr;
    co_await NextFrame();
}

// The pointer is checked at the start alone, so a drag that began beside the interface goes on
// when it gets over a window.
void ModelTransformInteractionControllerPC::BeginTurn() {
    if (!_CanRotate() || HelperFunctions::IsPointerOverUIElement())
        return;
    EndMove();
    _isRotating = true;
}

// The exchange clears the flag and tells whether it was set, so BeginMove can call this without a
// turn and nothing is shared.
void ModelTransformInteractionControllerPC::EndTurn() {
    if (std::exchange(_isRotating, false))
        ShareTurn();
}

void ModelTransformInteractionControllerPC::BeginMove() {
    if (!_CanMove() || HelperFunctions::IsPointerOverUIElement())
        return;
    EndTurn();
    _isMoving = true;
}

void ModelTransformInteractionControllerPC::EndMove() {
    if (std::exchange(_isMoving, false))
        ShareMove();
}

void ModelTransformInteractionControllerPC::OnUpdate(float) {
    constexpr int StepsBetweenShares = 15;
    // A turn that gets forbidden midway pauses with its flag still set, and goes on once it is
    // allowed again.
    const bool isTurning = _isRotating && _CanRotate();
    if (!isInitialized || (!isTurning && !_isMoving) || (_IsInteractionBlocked && _IsInteractionBlocked()) ||
        !NetworkManager::Instance()->CheckNet())
        return;
    const Vector2 moved = InputManager::s_PointerDelta()->Value();
    if (isTurning) {
        // The same drag turns as far at every frame rate.
        const float strength = _rotationStrength / 60;
        // The delta is the frame's whole way, so no seconds come in: 256 along x gives a tenth of
        // the strength, in one frame or spread over ten.
        Turn(-moved.x / 2560 * strength, -moved.y / 1440 * strength);
    } else {
        Move(Vector2(-moved.x, moved.y) * _moveStrength * _TempSensitivity);
    }
    // It compares before it adds: from 0, fifteen frames return here and the sixteenth shares.
    if (netcounter++ < StepsBetweenShares)
        return;
    netcounter = 0;
    isTurning ? ShareTurn() : ShareMove();
}
