#pragma once

#include "interaction/IHoverable.h"
#include "interaction/Vit_InteractorController.h"

/// Hovers over parts with the mouse, selects them with a click and flies to them with a double click.
class Vit_MouseInteractorController
    : public Vit_InteractorController,
      public Brantor::Scheduling::Coroutines::IFeatureOf<Vit_MouseInteractorController> {
public:
    RECORD(Vit_MouseInteractorController)

    /// Calls only `actionOnSelf`.
    Engine::Routine
    InitializeFeature(Engine::Action<Engine::Handle<Vit_MouseInteractorController>> actionOnSelf = {},
                      Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                      Engine::Action<> onError = {}, std::vector<std::any> parameters = {}) override;
    Engine::Routine DestroyFeature(Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                   Engine::Action<> onError = {}) override;

protected:
    void OnUpdate(float seconds) override;

private:
    void OnTap() override;
    void OnDoubleTap() override;
    void Hover(Engine::Handle<IHoverable> hoverable);

    Engine::Handle<IHoverable> _lastHoverable;
    bool _isInitialized = false;
};
