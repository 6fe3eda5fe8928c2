#pragma once

#include "engine/Routine.h"

#include <string>
#include <vector>

/// The managers of the anatomy module's windows. Which there are depends on the build.
namespace Brantor::Anatomy::WindowManagers {

/// In the order in which they start.
std::vector<std::string> Names();
/// One after another. One that fails doesn't keep the others from starting.
Engine::Routine Start();
Engine::Routine Stop();

} // namespace Brantor::Anatomy::WindowManagers
