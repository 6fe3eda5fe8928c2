#include "engine/LetterCase.h"

#include <unicode/unistr.h>

namespace Engine {

std::string WithoutCase(std::string_view text) {
    std::string folded;
    icu::UnicodeString::fromUTF8({text.data(), std::int32_t(text.size())}).foldCase().toUTF8String(folded);
    return folded;
}

} // namespace Engine
