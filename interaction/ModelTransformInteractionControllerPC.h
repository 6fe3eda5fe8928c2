#pragma once

#include "interaction/ModelTransformInteractionControllerNonVrBase.h"

#include <functional>

/// Turns the model with the left mouse button and moves it with the others.
class ModelTransformInteractionControllerPC
    : public ModelTransformInteractionControllerNonVrBase,
      public Brantor::Scheduling::Coroutines::IFeatureOf<ModelTransformInteractionControllerPC> {
public:
    RECORD(ModelTransformInteractionControllerPC)

    static Engine::Handle<ModelTransformInteractionControllerPC> s_Instance();
    /// Whether the camera was brought to a part.
    static bool& s_HasFocusedPart();

    std::function<bool()> _IsInteractionBlocked; // from the module
    bool _IsRotating() const { return _isRotating; }

    Engine::Routine
    InitializeFeature(Engine::Action<Engine::Handle<ModelTransformInteractionControllerPC>> actionOnSelf = {},
                      Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                      Engine::Action<> onError = {}, std::vector<std::any> parameters = {}) override;
    /// None of the callbacks is called.
    Engine::Routine DestroyFeature(Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                   Engine::Action<> onError = {}) override;

protected:
    void OnCreated() override;
    void OnUpdate(float seconds) override;

private:
    void BeginTurn();
    void EndTurn();
    void BeginMove();
    void EndMove();

    float _moveStrength = 0, _rotationStrength = 0;
    bool _isRotating = false, _isMoving = false, isInitialized = false;
};
