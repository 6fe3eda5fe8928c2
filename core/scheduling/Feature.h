#pragma once

#include "engine/Event.h"
#include "engine/Routine.h"

namespace Brantor::Scheduling::Coroutines {

/// A routine to be run once, and what to do when it has ended.
class Feature {
public:
    Feature(Engine::Routine coroutine, Engine::Action<> onFeatureComplete = {})
        : _coroutine(std::move(coroutine)), _onFeatureComplete(std::move(onFeatureComplete)) {}

    /// Runs it to its end, then `onComplete`, then the feature's own action.
    Engine::Routine InitializeFeature(Engine::Action<> onComplete = {});

private:
    Engine::Routine _coroutine; // until it is started
    Engine::Action<> _onFeatureComplete;
};

} // namespace Brantor::Scheduling::Coroutines
