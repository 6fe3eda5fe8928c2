#pragma once

#include "engine/Event.h"
#include "engine/Routine.h"

namespace Brantor::Scheduling::Coroutines {

/// A routine to be run once, and what to do when it has ended.
class Feature {
public:
    Feature(Engine::Routine coroutine, Engine::Action<> onFeatureComplete = {})
        : _coroutine(std::move(coroutine)), _onFeatureComplete(std::move(onFeatureComplete)) {}

    /// Runs it to its end, then `onComplete`, then the feature's own action. Neither is called for a feature
    /// that was stopped.
    Engine::Routine InitializeFeature(Engine::Action<> onComplete = {});
    void StopFeature() const { _running.Stop(); }

private:
    Engine::Routine _coroutine; // until it is started
    Engine::Running _running;
    Engine::Action<> _onFeatureComplete;
};

} // namespace Brantor::Scheduling::Coroutines
