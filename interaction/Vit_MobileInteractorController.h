#pragma once

#include "interaction/Vit_InteractorController.h"

/// Selects parts with a tap and flies to them with a double tap.
class Vit_MobileInteractorController : public Vit_InteractorController,
                                       public Brantor::Scheduling::Coroutines::IFeature {
public:
    RECORD(Vit_MobileInteractorController)

    /// None of the callbacks is called.
    Engine::Routine InitializeFeature(Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                      Engine::Action<> onError = {}) override;
    Engine::Routine DestroyFeature(Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                   Engine::Action<> onError = {}) override;

private:
    void OnTap() override;
    void OnDoubleTap() override;
};
