/*
 * Starts a feature's routine under the cause it was made by and reports its end, while a shared
 * progress record lets StopFeature reach it after the start.
 */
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

template <class Progress>
Routine RunToEnd(Routine coroutine, Action<> onComplete, Action<> onFeatureComplete,
                 std::shared_ptr<Progress> progress, Cause::Ref cause) {
    if (progress->isStopped)
        co_return;
    {
        const Cause::Scope scope(cause);
        progress->coroutine = Runtime::Current().Scene().Routines().Start(std::move(coroutine));
    }
    // A stop from inside Start came before this handle was assigned, so it has to be repeated
    // here.
    if (progress->isStopped) // by its own first step
        progress->coroutine.Stop();
    co_await progress->coroutine;
    if (progress->isStopped)
        co_return;
    CallGuarded(onComplete);
    // Taken up again only now, so that `onComplete` runs outside this scope and no scope is held
    // across a wait.
    const Cause::Scope scope(std::move(cause));
    CallGuarded(onFeatureComplete);
}

} // namespace

// Moves the routine out, so a feature can be run only once; the progress is shared, so StopFeature
// still works.
Routine Feature::InitializeFeature(Action<> onComplete) {
    return RunToEnd(std::move(_coroutine), std::move(onComplete), std::move(_onFeatureComplete), _progress,
                    std::move(_cause));
}

void Feature::StopFeature() {
    _progress->isStopped = true;
    _progress->coroutine.Stop();
}

} // namespace Brantor::Scheduling::Coroutines
