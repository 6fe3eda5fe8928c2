/*
 * Checks that texts written as a language file read back unchanged, with a duplicate id and an
 * empty text kept, and that unusable input is refused.
 */
#include "core/content/LanguageFile.h"

#include <gtest/gtest.h>

using namespace Languages;

TEST(LanguageFile, ComesBackAsItWas) {
    const LanguageTexts greek{"Greek", {{"QX0030", "Πλήρης οθόνη"}, {"QX1", "<a> & \"b\"\n"}, {"QX1", ""}}};
    const std::string file = ToLanguageFile(greek);
    const auto read = FromLanguageFile(file);
    ASSERT_TRUE(read) << read.Why();
    EXPECT_EQ(read->name, greek.name);
    EXPECT_EQ(read->texts, greek.texts);

    // Even a well-formed file is refused if it holds no texts.
    for (const std::string& broken :
         {file.substr(0, file.size() / 2), std::string("<html>Sign in first</html>"), std::string(),
          ToLanguageFile({"Empty", {}})})
        EXPECT_FALSE(FromLanguageFile(broken)) << broken;
}
