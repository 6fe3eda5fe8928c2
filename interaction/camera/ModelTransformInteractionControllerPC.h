#pragma once

#include "core/scheduling/Manager.h"
#include "interaction/camera/ModelTransformInteractionControllerNonVrBase.h"

#include <functional>

/// Turns the model with the left mouse button and moves it with the others.
class ModelTransformInteractionControllerPC : public ModelTransformInteractionControllerNonVrBase,
                                              public Brantor::Manager {
public:
    RECORD(ModelTransformInteractionControllerPC)

    static Engine::Handle<ModelTransformInteractionControllerPC> s_Instance();
    /// Whether the camera was brought to a part.
    static bool& s_HasFocusedPart();

    std::function<bool()> _IsInteractionBlocked; // from the module
    float _TempSensitivity = 1;                  // of moving it
    bool _IsRotating() const { return _isRotating; }

protected:
    void OnCreated() override;
    void OnUpdate(float seconds) override;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void BeginTurn();
    void EndTurn();
    void BeginMove();
    void EndMove();

    float _moveStrength = 0, _rotationStrength = 0;
    bool _isRotating = false, _isMoving = false, isInitialized = false;
};
