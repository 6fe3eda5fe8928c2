#include "core/scheduling/Feature.h"

#include "engine/Runtime.h"

namespace Brantor::Scheduling::Coroutines {

using namespace Engine;

namespace {

void CallGuarded(const Action<>& action) {
    try {
        action();
    } catch (...) {
        Log::Exception("What follows the end of a feature failed");
    }
}

Routine RunToEnd(Running coroutine, Action<> onComplete, Action<> onFeatureComplete) {
    Runtime::Current().Scene().Routines().Begin(coroutine);
    co_await coroutine;
    if (coroutine.WasStopped())
        co_return;
    CallGuarded(onComplete);
    CallGuarded(onFeatureComplete);
}

} // namespace

Routine Feature::InitializeFeature(Action<> onComplete) {
    // Known before it begins, because it may be stopped from inside its first step.
    _running = Runtime::Current().Scene().Routines().Prepare(std::move(_coroutine));
    return RunToEnd(_running, std::move(onComplete), _onFeatureComplete);
}

} // namespace Brantor::Scheduling::Coroutines
