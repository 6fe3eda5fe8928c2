#pragma once

#include "engine/Event.h"
#include "engine/Handle.h"
#include "engine/Routine.h"

#include <any>
#include <vector>

namespace Brantor::Scheduling::Coroutines {

/// How every manager starts and stops: by two routines, each over as many frames as it needs. Most managers
/// call none of the callbacks; pass them only where one says that it does.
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

/// For managers that are given what they work with, by position. `actionOnSelf` gets the started object.
template <class T> class IFeatureOf {
public:
    virtual Engine::Routine InitializeFeature(Engine::Action<Engine::Handle<T>> actionOnSelf = {},
                                              Engine::Action<> onComplete = {},
                                              Engine::Action<> onSuccess = {}, Engine::Action<> onError = {},
                                              std::vector<std::any> parameters = {}) = 0;
    virtual Engine::Routine DestroyFeature(Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                           Engine::Action<> onError = {}) = 0;

protected:
    virtual ~IFeatureOf() = default;
};

/// For those that are given a record of what they need.
template <class T> class IFeatureWithDependencies {
public:
    virtual Engine::Routine InitializeFeature(T dependencies, Engine::Action<> onComplete = {},
                                              Engine::Action<> onSuccess = {},
                                              Engine::Action<> onError = {}) = 0;
    virtual Engine::Routine DestroyFeature(Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                           Engine::Action<> onError = {}) = 0;

protected:
    virtual ~IFeatureWithDependencies() = default;
};

} // namespace Brantor::Scheduling::Coroutines
