/*
 * Turns a manager's Begin and End into the two routines of a feature, with `onComplete` called
 * after them.
 */
#include "core/scheduling/Manager.h"

#include "engine/Require.h"

namespace Brantor {

using namespace Engine;

namespace {

Routine Follow(Routine step, Action<> onComplete) {
    co_await std::move(step);
    onComplete();
}

// Without an action the step is handed back as it is, which spares a second routine around it.
Routine With(Routine step, Action<> onComplete) {
    return onComplete ? Follow(std::move(step), std::move(onComplete)) : std::move(step);
}

} // namespace

Routine Manager::InitializeFeature(Action<> onComplete, Action<>, Action<>) {
    return With(Begin(), std::move(onComplete));
}

Routine Manager::DestroyFeature(Action<> onComplete, Action<>, Action<>) {
    return With(End(), std::move(onComplete));
}

Routine Manager::End() {
    Require(false, "A manager that says nothing of its end stays for the whole run");
    return {};
}

} // namespace Brantor
