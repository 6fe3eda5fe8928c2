/*
 * Checks the reading and writing of numbers, the splitting into lines and the decoding of UTF-8.
 * The three share no state apart from the process's locale, which the first test changes and puts
 * back.
 */
#include "engine/Text.h"

#include <gtest/gtest.h>

#include <clocale>
#include <cmath>

using namespace Engine;

TEST(Text, ANumberIsTheWholeTextInEveryLanguage) {
    const struct {
        // An empty optional means refused: signs left over, a comma, two signs, no finite number,
        // too large for a float, or hexadecimal.
        const char* text;
        std::optional<float> number;
    } cases[] = {
        {"1.5", 1.5f}, {"+1.5", 1.5f}, {"-2e-1", -0.2f}, {"1,5", {}}, {"1.5 ", {}}, {"", {}},
        {"+", {}},     {"+-5", {}},    {"nan", {}},      {"inf", {}}, {"1e99", {}}, {"0x10", {}},
    };
    for (const char* locale : {"C", "de_DE.UTF-8", "el_GR.UTF-8"}) {
        // German and Greek write a decimal comma, which must not matter. Where a locale isn't
        // installed, the call changes nothing and the round repeats the one before.
        std::setlocale(LC_ALL, locale);
        for (const auto& [text, number] : cases)
            EXPECT_EQ(ParseFloat(text), number) << text << " in " << locale;
        EXPECT_EQ(ToText(0.1f), "0.1");
    }
    std::setlocale(LC_ALL, "C");
}

TEST(Text, LinesEndEitherWay) {
    using Texts = std::vector<std::string_view>;
    // An empty line in the middle counts, but the end of the last line doesn't begin another one.
    EXPECT_EQ(Lines("a\r\n\nb\n"), (Texts{"a", "", "b"}));
    EXPECT_EQ(Lines("a\nb"), (Texts{"a", "b"}));
    EXPECT_EQ(Lines(""), Texts{});
}

TEST(Text, BytesThatAreNoTextBecomeOneSignEach) {
    // Characters of one, two, three and four bytes.
    EXPECT_EQ(ToCodePoints("a\xC3\xA9\xE2\x82\xAC\xF0\x9F\x98\x80"), U"aé€\U0001F600");
    // Cut off, overlong, a surrogate, beyond the last one.
    for (const char* bad : {"\xC3", "\xC0\x80", "\xED\xA0\x80", "\xF4\x90\x80\x80", "\xFF"})
        EXPECT_EQ(ToCodePoints(bad), std::u32string(std::string_view(bad).size(), U'\uFFFD'));
}
