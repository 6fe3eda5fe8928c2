#include "core/content/LanguageFile.h"
#include "core/content/LanguageSources.h"
#include "engine/Text.h"

#include <gtest/gtest.h>

#include <map>

using namespace Languages;

namespace {

std::map<std::string, std::string> TableOf(int index) {
    const auto language = AuthoredTexts(index);
    std::map<std::string, std::string> table;
    for (const auto& [id, text] : language->texts)
        EXPECT_TRUE(table.emplace(id, text).second) << id << " twice in " << language->name;
    return table;
}

} // namespace

TEST(LanguageFile, ComesBackAsItWas) {
    const LanguageTexts greek{"Greek", {{"QX0030", "Πλήρης οθόνη"}, {"QX1", "<a> & \"b\"\n"}, {"QX1", ""}}};
    const std::string file = ToLanguageFile(greek);
    const auto read = FromLanguageFile(file);
    ASSERT_TRUE(read) << read.Why();
    EXPECT_EQ(read->name, greek.name);
    EXPECT_EQ(read->texts, greek.texts);

    for (const std::string& broken :
         {file.substr(0, file.size() / 2), std::string("<html>Sign in first</html>"), std::string(),
          ToLanguageFile({"Empty", {}})})
        EXPECT_FALSE(FromLanguageFile(broken)) << broken;
}

// A text with an underscore would be cut there and looked up again.
TEST(LanguageSources, AreCompleteAndWithoutUnderscores) {
    const auto english = TableOf(0), greek = TableOf(14);
    for (const auto& [id, text] : english)
        EXPECT_TRUE(greek.contains(id)) << id << " is missing in Greek";
    for (const int index : {0, 1, 14}) {
        for (const auto& [id, text] : TableOf(index)) {
            EXPECT_TRUE(english.contains(id)) << id << " is missing in English";
            EXPECT_EQ(text.find('_'), std::string::npos) << id;
            EXPECT_FALSE(Engine::Trimmed(text).empty()) << id;
        }
    }
}

TEST(LanguageSources, StandInTheListUnderTheirIndex) {
    const std::string text = LanguageList("http://host");
    const auto lines = Engine::Lines(text);
    ASSERT_EQ(lines.size(), 16u);
    EXPECT_TRUE(lines[14].starts_with("Greek*")) << lines[14];
    EXPECT_NE(lines[14].find("*http://host/files/languages/L-E_14.xml*"), std::string::npos) << lines[14];
    for (int index = 0; index < int(lines.size()); ++index) {
        if (const auto language = AuthoredTexts(index))
            EXPECT_EQ(language->name, Engine::SplitOnce(lines[std::size_t(index)], '*').first);
    }
}
