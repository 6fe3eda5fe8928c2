/*
 * Finds where words in Latin, Greek and Cyrillic letters may be divided. Syllables turns each
 * character into a plain letter at the same index and takes runs of letters as words. For each
 * vowel, BeginOf looks back over the consonants that can begin a syllable with it, and the place
 * is marked if enough of the word stands on both sides.
 */
#include "engine/text/Syllables.h"

#include "engine/Require.h"

#include <unicode/normalizer2.h>
#include <unicode/uchar.h>

#include <algorithm>
#include <iterator>
#include <string>

namespace Engine {

namespace {

constexpr char32_t None = 0; // no letter of these alphabets

/// Small, and without its accents.
char32_t PlainLetter(char32_t character) {
    constexpr char32_t EndOfCyrillic = 0x530, Accented = 0x1E00, EndOfAccented = 0x2000;
    const bool isOfAlphabet =
        character < EndOfCyrillic || (character >= Accented && character < EndOfAccented);
    if (!isOfAlphabet || !u_isalpha(UChar32(character)))
        return None;
    UErrorCode error = U_ZERO_ERROR;
    const icu::Normalizer2* accents = icu::Normalizer2::getNFDInstance(error);
    Require(U_SUCCESS(error), "Unicode's rules for accents are there");
    icu::UnicodeString parts;
    const UChar32 small = u_tolower(UChar32(character));
    // getDecomposition gives false for a letter without parts, which then stays as it is;
    // otherwise the first part is the letter without its marks, as e for é.
    return char32_t(accents->getDecomposition(small, parts) ? parts.char32At(0) : small);
}

bool IsVowel(char32_t letter) {
    constexpr std::u32string_view Vowels = U"aeiouyæøœıαεηιοωυаеиоуыэюяіє";
    return Vowels.find(letter) != Vowels.npos;
}

/// Consonants that one syllable begins with.
bool AreSpokenTogether(std::u32string_view letters) {
    constexpr std::u32string_view Together[] = {
        U"bl",   U"br",   U"ch",   U"chl",  U"chr", U"ck", U"cl",  U"cr", U"dr",  U"fl", U"fr",  U"gl",
        U"gn",   U"gr",   U"kl",   U"kn",   U"kr",  U"pf", U"ph",  U"pl", U"pr",  U"rh", U"sch", U"schl",
        U"schm", U"schn", U"schr", U"schw", U"sh",  U"sp", U"spr", U"st", U"str", U"th", U"thr", U"tr",
        U"вл",   U"гл",   U"гр",   U"др",   U"кл",  U"кр", U"пл",  U"пр", U"тр"};
    const bool isSign = letters == U"ь" || letters == U"ъ"; // of the letter before it
    return (letters.size() == 1 && !isSign) || std::ranges::find(Together, letters) != std::end(Together);
}

/// Where the syllable begins that has its first vowel there.
std::size_t BeginOf(std::size_t vowel, std::size_t word, std::u32string_view letters) {
    constexpr std::size_t Longest = 4;
    std::size_t begin = vowel;
    // A group that doesn't fit doesn't end the search, since a longer one may: before the a of
    // schlaf, l fits, hl doesn't, chl and schl do.
    for (std::size_t i = vowel; i > word && vowel - i < Longest && !IsVowel(letters[i - 1]);) {
        --i;
        if (AreSpokenTogether(letters.substr(i, vowel - i)))
            begin = i;
    }
    return begin;
}

} // namespace

std::vector<bool> Syllables(std::u32string_view text) {
    constexpr std::size_t LeastBefore = 2, LeastBehind = 3;
    std::u32string letters;
    std::ranges::transform(text, std::back_inserter(letters), PlainLetter);
    std::vector<bool> syllables(text.size());
    for (std::size_t word = 0, end = 0; word < letters.size(); word = end + 1) {
        // Behind the last word there may be no None; min turns npos into the end of the text.
        end = std::min(letters.find(None, word), letters.size());
        bool hasVowel = false;
        for (std::size_t i = word; i < end; ++i) {
            if (!IsVowel(letters[i]))
                continue;
            const std::size_t begin = BeginOf(i, word, letters);
            // In garden the syllable of e begins at d, index 3: a vowel came before, and 3 + 3 <=
            // 6 leaves enough behind, so it is marked. In lady the d at 2 leaves just two letters,
            // so it isn't.
            syllables[begin] =
                hasVowel && begin < i && begin >= word + LeastBefore && begin + LeastBehind <= end;
            hasVowel = true;
        }
    }
    return syllables;
}

} // namespace Engine
