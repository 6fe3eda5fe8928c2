#pragma once

#include <string>

namespace Engine {

class Scene;

/// The interface as a user sees it, front to back, as JSON on one line. A control stands for all that it is
/// made of.
std::string ListInterface(const Scene& scene);

} // namespace Engine
