#pragma once

#include "engine/Event.h"

namespace Brantor::Anatomy {

/// Shows the loading screen until the returned action is called, which calls `onComplete` then.
Engine::Action<> CoverUntilDone(Engine::Action<> onComplete = {});

/// On that screen, from 0 to 1.
void ShowProgress(float share);

} // namespace Brantor::Anatomy
