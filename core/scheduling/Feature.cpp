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

Routine RunToEnd(Routine coroutine, Action<> onComplete, Action<> onFeatureComplete) {
    co_await Runtime::Current().Scene().Routines().Start(std::move(coroutine));
    CallGuarded(onComplete);
    CallGuarded(onFeatureComplete);
}

} // namespace

Routine Feature::InitializeFeature(Action<> onComplete) {
    return RunToEnd(std::move(_coroutine), std::move(onComplete), std::move(_onFeatureComplete));
}

} // namespace Brantor::Scheduling::Coroutines
