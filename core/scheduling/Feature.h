#pragma once

#include "engine/Cause.h"
#include "engine/Event.h"
#include "engine/Routine.h"

#include <memory>

namespace Brantor::Scheduling::Coroutines {

/// A routine to be run once, and what to do when it has ended. Both follow from what it was made by, whoever
/// runs it.
class Feature {
public:
    Feature(Engine::Routine coroutine, Engine::Action<> onFeatureComplete = {})
        : _coroutine(std::move(coroutine)), _onFeatureComplete(std::move(onFeatureComplete)) {}

    /// Runs it to its end, then `onComplete`, then the feature's own action.
    Engine::Routine InitializeFeature(Engine::Action<> onComplete = {});
    /// Where it is; none of these actions is called then.
    void StopFeature();

private:
    struct Progress {
        Engine::Running coroutine;
        bool isStopped = false;
    };

    Engine::Routine _coroutine; // until it is started
    Engine::Action<> _onFeatureComplete;
    Engine::Cause::Ref _cause = Engine::Cause::Present();
    std::shared_ptr<Progress> _progress = std::make_shared<Progress>();
};

} // namespace Brantor::Scheduling::Coroutines
