#include "engine/LetterCase.h"

#include <unicode/uchar.h>
#include <unicode/unistr.h>

namespace Engine {

std::string WithoutCase(std::string_view text) {
    std::string folded;
    icu::UnicodeString::fromUTF8({text.data(), std::int32_t(text.size())}).foldCase().toUTF8String(folded);
    return folded;
}

std::string WithCapital(std::string_view text) {
    icu::UnicodeString changed = icu::UnicodeString::fromUTF8({text.data(), std::int32_t(text.size())});
    const UChar32 first = changed.char32At(0);
    if (!changed.isEmpty())
        changed.replace(0, U16_LENGTH(first), u_totitle(first));
    std::string result;
    return changed.toUTF8String(result);
}

} // namespace Engine
