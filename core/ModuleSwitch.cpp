/*
 * Finds the run's single switch and lets just one caller begin to leave a module.
 */
#include "core/ModuleSwitch.h"

#include "engine/Runtime.h"

#include <utility>

namespace Brantor {

ModuleSwitch& ModuleSwitch::Current() { return *Engine::Runtime::Current().Single<ModuleSwitch>(); }

// Sets the flag and looks at its former value, so later calls get false until AppManager enters a
// module and clears it.
bool ModuleSwitch::BeginLeaving() { return !std::exchange(_isLeaving, true); }

} // namespace Brantor
