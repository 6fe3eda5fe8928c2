#pragma once

#include "core/scheduling/Manager.h"
#include "interaction/camera/ModelTransformInteractionControllerNonVrBase.h"

#include <optional>

/// Turns the model with one finger and moves it with two, which keep what they have got hold of between them
/// until they are lifted, also over windows.
class ModelTransformInteractionControllerMobile : public ModelTransformInteractionControllerNonVrBase,
                                                  public Brantor::Manager {
public:
    RECORD(ModelTransformInteractionControllerMobile)

    static Engine::Handle<ModelTransformInteractionControllerMobile> s_Instance();

protected:
    void OnCreated() override;
    void OnUpdate(float seconds) override;
    void OnLateUpdate(float seconds) override;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void CheckMove();
    void CheckTurn(float seconds);

    std::optional<Engine::Vector3> _held;   // by two fingers, in the model's space
    Engine::Vector2 _lastFrameTouch1Pos{0}; // zero: none
    float _rotationStrength = 0;
    float _rotateTimer = 0; // seconds since the only finger came down
    bool _isInitialized = false;
};
