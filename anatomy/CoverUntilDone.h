#pragma once

#include "engine/Event.h"

namespace Brantor::Anatomy {

/// Shows the loading screen until the returned action is called, which calls `onComplete` then. What somebody
/// else in the room has asked for comes without it: this user has other things to do.
Engine::Action<> CoverUntilDone(Engine::Action<> onComplete = {});

/// On that screen, from 0 to 1.
void ShowProgress(float share);

} // namespace Brantor::Anatomy
