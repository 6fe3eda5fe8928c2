/*
 * Turns UTF-8 texts into keys for comparing, and capitalizes them, by way of ICU's UTF-16 strings.
 * `AsTyped` goes further than `WithoutCase`: it folds case, takes letters apart, drops accents,
 * replaces what the table lists and puts the rest together again.
 */
#include "engine/LetterCase.h"

#include "engine/Require.h"

#include <unicode/normalizer2.h>
#include <unicode/uchar.h>
#include <unicode/unistr.h>

#include <algorithm>

namespace Engine {

namespace {

/// Those of Latin, Greek and Cyrillic. Other scripts have their own, which aren't accents.
bool IsAccent(char16_t unit) { return unit >= 0x300 && unit <= 0x36F; }

/// Small letters and signs that Unicode doesn't take apart.
constexpr struct {
    // Small ones are enough, as `AsTyped` folds case before it looks here.
    char16_t letter;
    const char16_t* typed;
} Typed[] = {{u'ı', u"i"}, {u'ł', u"l"}, {u'ø', u"o"}, {u'đ', u"d"},      {u'æ', u"ae"}, {u'œ', u"oe"},
             {u'ґ', u"г"}, {u'’', u"'"}, {u'ʼ', u"'"}, {u'\u00A0', u" "}, {u'‑', u"-"},  {u'–', u"-"}};

} // namespace

std::string WithoutCase(std::string_view text) {
    std::string folded;
    icu::UnicodeString::fromUTF8({text.data(), std::int32_t(text.size())}).foldCase().toUTF8String(folded);
    return folded;
}

std::string AsTyped(std::string_view text) {
    UErrorCode error = U_ZERO_ERROR;
    const icu::Normalizer2* apart = icu::Normalizer2::getNFDInstance(error);
    const icu::Normalizer2* together = icu::Normalizer2::getNFCInstance(error);
    // ICU calls do nothing once `error` holds a failure, so one check covers both.
    Require(U_SUCCESS(error), "Letters can be taken apart");
    const icu::UnicodeString letters = apart->normalize(
        icu::UnicodeString::fromUTF8({text.data(), std::int32_t(text.size())}).foldCase(), error);
    icu::UnicodeString plain;
    // "Œuvré" arrives as "œuvre" with a separate U+0301 at its end and leaves as "oeuvre".
    for (std::int32_t i = 0; i < letters.length(); ++i) {
        const char16_t unit = letters[i];
        const auto* typed = std::ranges::find(Typed, unit, [](const auto& one) { return one.letter; });
        if (typed != std::end(Typed))
            plain += typed->typed;
        else if (!IsAccent(unit))
            plain += unit;
    }
    std::string result;
    // Hangul syllables, for one, were taken apart too without having accents; this joins them
    // again.
    return together->normalize(plain, error).toUTF8String(result);
}

std::string WithCapital(std::string_view text) {
    icu::UnicodeString changed = icu::UnicodeString::fromUTF8({text.data(), std::int32_t(text.size())});
    // A whole code point, which may take two units.
    const UChar32 first = changed.char32At(0);
    if (!changed.isEmpty())
        changed.replace(0, U16_LENGTH(first), u_totitle(first));
    std::string result;
    return changed.toUTF8String(result);
}

bool IsWholeWord(char32_t character) {
    return u_hasBinaryProperty(UChar32(character), UCHAR_UNIFIED_IDEOGRAPH);
}

} // namespace Engine
