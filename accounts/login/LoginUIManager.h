#pragma once

#include "core/scheduling/IFeature.h"
#include "engine/Handle.h"

/// The sign-in window.
class LoginUIManager : public Engine::Tracked, public Brantor::Scheduling::Coroutines::IFeature {
public:
    static Engine::Handle<LoginUIManager> Instance();

    Engine::Routine InitializeFeature(Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                      Engine::Action<> onError = {}) override;
    Engine::Routine DestroyFeature(Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                   Engine::Action<> onError = {}) override;
};
