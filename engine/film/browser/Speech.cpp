/*
 * Answers each text, even an empty one, with an error.
 */
#include "engine/film/Speech.h"

namespace Engine {

Result<Sound> Speak(const std::string&, const std::string&) {
    return Error("No text can be read aloud here.");
}

} // namespace Engine
