/*
 * Compares the authored texts of the languages with English, which serves as the measure for ids
 * and placeholders, and checks the list that offers them. A language is known by its index alone,
 * so the tests walk the indices from 0 up to Count and turn each language into a table by id.
 * Building that table is itself a check, as an id that stands twice in one language fails there.
 */
#include "core/content/LanguageSources.h"
#include "engine/Text.h"
#include "engine/drawing/TextLayout.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <set>
#include <string>
#include <vector>

using namespace Languages;

namespace {

constexpr int English = 0, Latin = 1, Greek = 14, Count = 16;

// An index without texts gives an empty table, not a failure here. AreComplete then reports each
// English id as missing for it.
std::map<std::string, std::string> TableOf(int index) {
    const auto language = AuthoredTexts(index);
    std::map<std::string, std::string> table;
    for (const auto& [id, text] : language.value_or(LanguageTexts()).texts)
        EXPECT_TRUE(table.emplace(id, text).second) << id << " twice in " << language->name;
    return table;
}

/// What code puts a name in place of, as "#name#".
std::multiset<std::string> PlaceholdersIn(std::string_view text) {
    std::multiset<std::string> placeholders;
    for (std::size_t first = text.find('#'); first != std::string_view::npos; first = text.find('#', first)) {
        // In "a #name# b" first is 2 and the closing mark is at 7, so end is 8 and "#name#" is
        // taken. Without a closing mark the rest of the text counts as the placeholder, and end
        // never passes the size.
        const std::size_t end = std::min(text.find('#', first + 1), text.size() - 1) + 1;
        placeholders.emplace(text.substr(first, end - first));
        first = end;
    }
    return placeholders;
}

} // namespace

TEST(LanguageSources, AreComplete) {
    const auto english = TableOf(English);
    for (int index = 0; index < Count; ++index) {
        const auto table = TableOf(index);
        // Latin alone may lack texts, but like the others it may not have ids that English doesn't
        // know.
        for (const auto& [id, text] : english)
            EXPECT_TRUE(index == Latin || table.contains(id)) << id << " is missing in language " << index;
        for (const auto& [id, text] : table)
            EXPECT_TRUE(english.contains(id)) << id << " of language " << index << " is missing in English";
    }
}

TEST(LanguageSources, HaveTextsThatCanBeShown) {
    const auto english = TableOf(English);
    for (int index = 0; index < Count; ++index) {
        for (const auto& [id, text] : TableOf(index)) {
            const std::string where = "\"" + text + "\", " + id + " of language " + std::to_string(index);
            // A text with an underscore would be cut there and looked up again.
            EXPECT_EQ(text.find('_'), std::string::npos) << where;
            EXPECT_FALSE(text.empty()) << where;
            EXPECT_EQ(Engine::Trimmed(text), text) << where;
            if (english.contains(id))
                EXPECT_EQ(PlaceholdersIn(text), PlaceholdersIn(english.at(id))) << where;
            // Index 0 is the glyph a font keeps for characters it lacks.
            const auto glyphs = Engine::LayOutText(text, {}).glyphs;
            EXPECT_TRUE(std::ranges::all_of(glyphs, [](const auto& glyph) { return glyph.index != 0; }))
                << where << " has letters that no font has";
        }
    }
}

TEST(LanguageSources, StandInTheListUnderTheirIndex) {
    const std::string text = LanguageList("http://host");
    const auto lines = Engine::Lines(text);
    ASSERT_EQ(lines.size(), std::size_t(Count));
    EXPECT_TRUE(lines[Greek].starts_with("Greek*")) << lines[Greek];
    EXPECT_NE(lines[Greek].find("*http://host/files/languages/L-E_14.xml*"), std::string::npos)
        << lines[Greek];
    // The name up to the first star must match the authored one, so a language moved to another
    // index shows up here.
    for (int index = 0; index < Count; ++index)
        EXPECT_EQ(AuthoredTexts(index)->name, Engine::SplitOnce(lines[std::size_t(index)], '*').first);
}
