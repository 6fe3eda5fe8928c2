#pragma once

#include "core/scheduling/Manager.h"
#include "interaction/camera/ModelTransformInteractionControllerNonVrBase.h"

/// Turns the model with one finger and moves it with two.
class ModelTransformInteractionControllerMobile : public ModelTransformInteractionControllerNonVrBase,
                                                  public Brantor::Manager {
public:
    RECORD(ModelTransformInteractionControllerMobile)

    static Engine::Handle<ModelTransformInteractionControllerMobile> s_Instance();

protected:
    void OnCreated() override;
    void OnUpdate(float seconds) override;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void ForgetFingers();
    void CheckMove();
    void CheckTurn(float seconds);

    // Zero: none.
    Engine::Vector2 _lastFrameCombinedTouchPos{0}, _lastFrameTouch1Pos{0};
    float _rotationStrength = 0, _moveStrength = 0;
    float _rotateTimer = 0; // seconds since the only finger came down
    bool _isInitialized = false;
};
