/*
 * Begin and End of the pivot feature, which each just wait one frame.
 */
#include "interaction/PivotController.h"

using namespace Engine;

Routine PivotController::Begin() { co_await NextFrame(); }

Routine PivotController::End() { co_await NextFrame(); }
