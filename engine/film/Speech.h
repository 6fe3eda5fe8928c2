#pragma once

#include "engine/Result.h"
#include "engine/film/Sound.h"

#include <string>

namespace Engine {

/// The sound of a text, read by one of the installed voices, such as "en". From any thread; it takes some
/// hundredths of a second.
Result<Sound> Speak(const std::string& text, const std::string& voice);

} // namespace Engine
