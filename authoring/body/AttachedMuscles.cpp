/*
 * Finds muscles by comparing the words of names, since an attachment and a muscle seldom have
 * quite the same text. Names are cut before a bracket, split into lower-case words without the
 * common ones, and compared with some freedom in the endings. Among the parts that have all wanted
 * words, those with the fewest words win.
 */
#include "authoring/body/AttachedMuscles.h"

#include <algorithm>
#include <cctype>
#include <set>

namespace Content {

namespace {

using Words = std::vector<std::string>;

// All that isn't a letter ends a word, digits too: "Processes of C1" gives "processes" and "c".
Words WordsOf(std::string_view text) {
    static const std::set<std::string> Common = {"of", "the", "and", "muscle", "muscles", "right", "left"};
    Words words(1);
    for (const char c : text) {
        if (std::isalpha(static_cast<unsigned char>(c)))
            words.back().push_back(char(std::tolower(static_cast<unsigned char>(c))));
        else if (!words.back().empty())
            words.emplace_back();
    }
    std::erase_if(words, [](const std::string& word) { return word.empty() || Common.contains(word); });
    return words;
}

/// "Rhomboids" and "rhomboid", "interossei" and "interosseous", but not "occipital" and "occipitofrontal".
bool AreAlike(std::string_view one, std::string_view other) {
    // The first word may lose two letters at its end, and the other may go on for three past what
    // they share. "interossei" and "interosseous" share 9 letters: 9 >= 10 - 2 and 12 <= 9 + 3.
    // "occipital" and "occipitofrontal" share 7, and 15 > 7 + 3. At least three letters must
    // agree.
    constexpr std::size_t Ending = 2, OthersEnding = 3, Least = 3;
    const std::size_t same = std::size_t(std::ranges::mismatch(one, other).in1 - one.begin());
    return same >= std::max(one.size(), Ending + Least) - Ending && other.size() <= same + OthersEnding;
}

// An empty list of wanted words is met by any text.
bool HasAll(const Words& words, const Words& wanted) {
    return std::ranges::all_of(wanted, [&](const std::string& word) {
        return std::ranges::any_of(words, [&](const std::string& other) { return AreAlike(word, other); });
    });
}

/// Without "(origin)", or the number of a vertebra.
std::string_view WithoutAddition(std::string_view name) { return name.substr(0, name.find(" (")); }

} // namespace

bool HasWordsOf(std::string_view text, std::string_view name) {
    return HasAll(WordsOf(text), WordsOf(WithoutAddition(name)));
}

std::vector<const SourceItem*> MusclesOf(const BodyRegion& attachment, const BodySource& source) {
    const Words wanted =
        WordsOf(WithoutAddition(attachment.muscle.empty() ? attachment.name : attachment.muscle));
    std::vector<const SourceItem*> muscles;
    std::size_t fewest = ~std::size_t(0);
    for (const SourceItem& item : source.Items()) {
        if (!item.IsPart() || (!item.id.starts_with("03") && !item.id.starts_with("02")))
            continue;
        const Words words = WordsOf(WithoutAddition(item.name));
        if (!HasAll(words, wanted) || words.size() > fewest)
            continue;
        // A shorter name discards those found so far, while equal ones are kept. As "right" and
        // "left" don't count as words, both sides of a muscle stay.
        if (words.size() < fewest)
            muscles.clear();
        fewest = words.size();
        muscles.push_back(&item);
    }
    return muscles;
}

} // namespace Content
