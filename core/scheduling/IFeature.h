#pragma once

#include "engine/Event.h"
#include "engine/Handle.h"
#include "engine/Routine.h"

namespace Brantor::Scheduling::Coroutines {

/// How every manager starts and stops: by two routines, each over as many frames as it needs. `onComplete` is
/// called at their ends; the others by those that say so.
class IFeature {
public:
    virtual Engine::Routine InitializeFeature(Engine::Action<> onComplete = {},
                                              Engine::Action<> onSuccess = {},
                                              Engine::Action<> onError = {}) = 0;
    virtual Engine::Routine DestroyFeature(Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                           Engine::Action<> onError = {}) = 0;

protected:
    virtual ~IFeature() = default;
};

} // namespace Brantor::Scheduling::Coroutines
