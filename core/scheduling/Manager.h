#pragma once

#include "core/scheduling/IFeature.h"

namespace Brantor {

/// What nearly every manager is: it says what it does at its start and its stop, each over as many frames as
/// it needs, and leaves the rest of a feature to this.
class Manager : public Scheduling::Coroutines::IFeature {
public:
    Engine::Routine InitializeFeature(Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                      Engine::Action<> onError = {}) override;
    Engine::Routine DestroyFeature(Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                   Engine::Action<> onError = {}) override;

protected:
    virtual Engine::Routine Begin() = 0;
    /// One that doesn't say stays for the whole run, and nobody may stop it.
    virtual Engine::Routine End();
};

} // namespace Brantor
