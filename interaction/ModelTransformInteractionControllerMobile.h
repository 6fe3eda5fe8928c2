#pragma once

#include "interaction/ModelTransformInteractionControllerNonVrBase.h"

/// Turns the model with one finger and moves it with two.
class ModelTransformInteractionControllerMobile : public ModelTransformInteractionControllerNonVrBase,
                                                  public Brantor::Scheduling::Coroutines::IFeature {
public:
    RECORD(ModelTransformInteractionControllerMobile)

    static Engine::Handle<ModelTransformInteractionControllerMobile> s_Instance();

    /// Calls `onComplete`.
    Engine::Routine InitializeFeature(Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                      Engine::Action<> onError = {}) override;
    /// None of the callbacks is called.
    Engine::Routine DestroyFeature(Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                   Engine::Action<> onError = {}) override;

protected:
    void OnCreated() override;
    void OnUpdate(float seconds) override;

private:
    void ForgetFingers();
    void CheckMove();
    void CheckTurn(float seconds);

    // Zero: none.
    Engine::Vector2 _lastFrameCombinedTouchPos{0}, _lastFrameTouch1Pos{0};
    float _rotationStrength = 0, _moveStrength = 0;
    float _rotateTimer = 0; // seconds since the only finger came down
    bool _isInitialized = false;
};
