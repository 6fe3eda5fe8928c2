#pragma once

#include "engine/Event.h"

namespace Brantor::Anatomy {

/// Shows the loading screen until the returned action is called, which calls `onComplete` then.
Engine::Action<> CoverUntilDone(Engine::Action<> onComplete = {});

} // namespace Brantor::Anatomy
