#pragma once

#include <functional>

namespace Engine {

/// Does the work on a thread that lives as long as the page and never waits, so that the browser's own events
/// reach it: its sockets and timers don't depend on how long a frame takes. One thing after another, soon.
void DoBesideFrames(std::function<void()> work);

} // namespace Engine
