#include "interaction/PivotController.h"

using namespace Engine;

Routine PivotController::InitializeFeature(Action<Handle<PivotController>> actionOnSelf, Action<>, Action<>,
                                           Action<>, std::vector<std::any>) {
    actionOnSelf(this);
    co_await NextFrame();
}

Routine PivotController::DestroyFeature(Action<>, Action<>, Action<>) { co_await NextFrame(); }
