#pragma once

#include "core/util/SpeechPlayer.h"
#include "engine/ui/Button.h"

#include <string>

namespace Brantor::Anatomy {

/// The button can't be pressed until all has been heard, or until it is clear that nothing will be, which
/// the user is told.
Engine::Routine ReadAloud(Engine::Handle<SpeechPlayer> speaker, std::string text,
                          Engine::Handle<Engine::Button> button);

} // namespace Brantor::Anatomy
