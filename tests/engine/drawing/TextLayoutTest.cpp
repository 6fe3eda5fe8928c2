/*
 * Lays out texts in many scripts and checks line breaks, carets, glyphs, alignment and sizes.
 * Widths are not written down as numbers but measured with the same layout code, so the tests
 * don't hang on the exact measures of a font. Glyphs and carets come from two separate calls,
 * LayOutText and CaretsIn, which have to agree when they get the same text, style and width.
 * Carets point to bytes of the text, and from them the tests tell what stands on which line.
 */
#include "engine/drawing/TextLayout.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

using namespace Engine;
using Texts = std::vector<std::string>;

namespace {

/// What stands on each line, told by the carets.
Texts LinesOf(const std::string& text, const std::vector<TextCaret>& carets) {
    Texts lines;
    // The first caret must stand at another height than this, as that is what opens the first
    // line. Without a line, lines.back() below would be undefined.
    float y = 1;
    for (std::size_t i = 0; i < carets.size(); ++i) {
        if (carets[i].position.y != y)
            lines.emplace_back();
        y = carets[i].position.y;
        // A caret owns the bytes up to the next one, the last caret those up to the end. After a
        // final line break that is nothing, which gives the empty last line of "two\n".
        const std::size_t next = i + 1 < carets.size() ? carets[i + 1].byte : text.size();
        lines.back() += text.substr(carets[i].byte, next - carets[i].byte);
    }
    return lines;
}

float WidthOf(const std::string& text, const TextStyle& style = {}) { return LayOutText(text, style).size.x; }

/// An empty square stands for what no font has.
bool IsKnown(const TextLayout::Glyph& glyph) {
    // Laid out once and kept. Font and index are compared together, because an index means
    // something only within its font.
    static const TextLayout::Glyph unknown = LayOutText("\U0010FFFD", {}).glyphs.at(0);
    return glyph.font != unknown.font || glyph.index != unknown.index;
}

} // namespace

TEST(TextLayout, BreaksLinesWhereUnicodeAllowsIt) {
    // The width is that of another text, and with an empty one just the line breaks in the text
    // count. Spaces at the end of a line may stick out: "Musculus gluteus " stands in the width of
    // "Musculus gluteus". Long words part between syllables, digits anywhere, and a line takes at
    // least one character however narrow it is. A Chinese comma can't begin a line, so "学" goes
    // down with it although five characters would fit.
    const struct {
        std::string text, asWideAs;
        Texts lines;
    } cases[] = {
        {"Musculus gluteus maximus", "Musculus gluteus", {"Musculus gluteus ", "maximus"}},
        {"Musculus gluteus maximus", "Musculus gluteus m", {"Musculus gluteus ", "maximus"}},
        {"left-sided", "left-si", {"left-", "sided"}},
        {"10 mm", "10 m", {"10 ", "mm"}},
        {"10\u00A0mm thick", "10\u00A0mm t", {"10\u00A0mm ", "thick"}},
        {"one\ntwo\r\nthree", "", {"one\n", "two\r\n", "three"}},
        {"one\n\ntwo\n", "", {"one\n", "\n", "two\n", ""}},
        {"Epiglottis", "Epiglotti", {"Epiglot", "tis"}},
        {"Lendenbandscheiben", "Lendenbandscheib", {"Lendenbandschei", "ben"}},
        {"der Unterschulterblattmuskel", "Unterschulterb", {"der ", "Unterschulter", "blattmuskel"}},
        {"Двенадцатиперстная", "Двенадцатипер", {"Двенадцати", "перстная"}},
        {"0000000000", "00000", {"00000", "00000"}},
        {"Epiglottis", "i", {"E", "p", "i", "g", "l", "o", "t", "t", "i", "s"}},
        {"so    wide", "wide", {"so    ", "wide"}},
        {"ภาษาไทยสวยงาม", "ภาษาไทยสวย", {"ภาษาไทย", "สวยงาม"}},
        {"人体解剖学，图谱。", "人体解剖学", {"人体解剖", "学，图谱。"}},
        {"Ανατομία του σώματος", "Ανατομία του", {"Ανατομία του ", "σώματος"}},
    };
    for (const auto& [text, asWideAs, lines] : cases) {
        const TextLayout layout = LayOutText(text, {}, WidthOf(asWideAs));
        EXPECT_EQ(LinesOf(text, CaretsIn(text, {}, WidthOf(asWideAs))), lines) << text;
        EXPECT_EQ(layout.lines, int(lines.size())) << text;
        // A line is 1.35 times the size high, 22.95 at the default of 17. Four lines, one of them
        // the empty last one, make 91.8.
        EXPECT_FLOAT_EQ(layout.size.y, 17 * 1.35f * float(lines.size())) << text;
    }
}

TEST(TextLayout, ATextFitsIntoItsOwnWidth) {
    for (const char* text : {"Settings", "Languages and themes", "Ελληνικά", "ทดสอบ ภาษา", "a\tb"}) {
        for (const float size : {15.0f, 17.0f, 22.3f}) {
            const TextStyle style{.size = size, .weight = 500};
            // Whoever makes a box just as wide as its text must get one line back, so rounding
            // mustn't push the last word over the edge.
            EXPECT_EQ(LayOutText(text, style, WidthOf(text, style)).lines, 1) << text << " at " << size;
        }
    }
}

TEST(TextLayout, HasOneCaretBetweenCharactersAsUsersSeeThem) {
    // A caret stands before each character and one at the end. "\r\n" counts as one character,
    // while bytes that aren't valid UTF-8 get a caret each, so that they can be passed and deleted
    // one by one.
    const struct {
        std::string text;
        std::vector<std::size_t> bytes;
    } cases[] = {
        {"", {0}},
        {"ab ", {0, 1, 2, 3}},
        {"a\r\nb", {0, 1, 3, 4}},
        {"e\u0301x", {0, 3, 4}},                                // a letter and its accent
        {"ที่นี่", {0, 9, 18}},                                     // two syllables, each with two marks above
        {"1\u20E3\U0001F468\u200D\U0001F469x", {0, 4, 15, 16}}, // characters joined to pictures
        {"a\xFF\xC3z", {0, 1, 2, 3, 4}},                        // damaged
        {"\xE2\x82", {0, 1, 2}},
        {std::string("a\0b", 3), {0, 1, 2, 3}},
    };
    for (const auto& [text, bytes] : cases) {
        std::vector<std::size_t> found;
        float x = 0;
        for (const TextCaret& caret : CaretsIn(text, {})) {
            found.push_back(caret.byte);
            x = caret.position.x;
        }
        EXPECT_EQ(found, bytes) << text;
        // The last caret stands where the text ends, and the space at the end of "ab " counts
        // towards the width.
        EXPECT_FLOAT_EQ(x, WidthOf(text)) << text;
    }
}

TEST(TextLayout, EveryLanguageHasItsLetters) {
    for (const char* text : {"English", "Français Œuvre", "Italiano", "简体中文", "繁體中文", "Deutsch ß",
                             "Polski ąęłż", "ქართული", "Español ¿ñ?", "Português ão", "Русский",
                             "Українська ґїє", "ไทย", "Ελληνικά ΐώ", "Nederlands ij", "✓ → ° µ ≥ …"}) {
        for (const FontStyle style : {FontStyle::Normal, FontStyle::Bold, FontStyle::Italic}) {
            for (const TextLayout::Glyph& glyph : LayOutText(text, {.style = style}).glyphs) {
                // Index 0 is a font's own sign for a missing glyph. IsKnown also catches the
                // square that the layout falls back on.
                EXPECT_NE(glyph.index, 0u) << text;
                EXPECT_TRUE(IsKnown(glyph)) << text;
            }
        }
    }
}

TEST(TextLayout, EmojiAreShownAsOne) {
    for (const char* text : {"😀", "🥰", "👍🏽", "👩‍🔬", "🇩🇪", "1️⃣"}) {
        const std::vector<TextLayout::Glyph> glyphs = LayOutText(text, {}).glyphs;
        // Most of these are sequences, such as two letters for a flag or a hand and its skin tone,
        // and must be joined to one glyph.
        ASSERT_EQ(glyphs.size(), 1u) << text;
        EXPECT_TRUE(IsKnown(glyphs[0])) << text;
        // Two of them with a space between are as wide as their parts, so the joined characters
        // leave no extra room behind.
        EXPECT_FLOAT_EQ(WidthOf(text + std::string(" ") + text) - 2 * WidthOf(text), WidthOf(" ")) << text;
    }
}

TEST(TextLayout, LinesStandToEachOtherAsAligned) {
    const std::string text = "wide line\nl";
    // This is the room beside the short line: none of it goes to its left, half of it or all of
    // it, depending on the alignment.
    const float free = WidthOf("wide line") - WidthOf("l");
    const struct {
        Alignment alignment;
        float x;
    } cases[] = {
        {Alignment::UpperLeft, 0}, {Alignment::LowerCenter, free / 2}, {Alignment::MiddleRight, free}};
    for (const auto& [alignment, x] : cases) {
        const std::vector<TextCaret> carets = CaretsIn(text, {.alignment = alignment});
        // "wide line\n" has 10 bytes, so caret 10 is the one before the "l". The wide line itself
        // stays at 0 in each alignment.
        EXPECT_NEAR(carets.at(10).position.x, x, 0.01f);
        EXPECT_EQ(carets.at(0).position.x, 0);
    }
    TextLayout small;
    small.size = {20, 10};
    // The result is the upper left corner of the text, with y pointing up. In the middle that is
    // 100 + (60 - 20) / 2 = 120 and 150 - (50 - 10) / 2 = 130, at the lower right 160 - 20 = 140
    // and 100 + 10 = 110.
    EXPECT_EQ(CornerOf(small, {100, 100, 60, 50}, Alignment::UpperLeft), Vector2(100, 150));
    EXPECT_EQ(CornerOf(small, {100, 100, 60, 50}, Alignment::MiddleCenter), Vector2(120, 130));
    EXPECT_EQ(CornerOf(small, {100, 100, 60, 50}, Alignment::LowerRight), Vector2(140, 110));
}

TEST(TextLayout, DigitsCanBeEvenAndTabsMeetTheirStops) {
    EXPECT_LT(WidthOf("1111"), WidthOf("0000"));
    const TextStyle even{.evenDigits = true};
    EXPECT_FLOAT_EQ(WidthOf("1111", even), WidthOf("0000", even));

    const auto columnOf = [](const std::string& text) {
        // This is the caret before the last character. Its number equals its byte because the
        // texts here have one byte a character.
        return CaretsIn(text, {}).at(text.size() - 1).position.x;
    };
    // Both beginnings end before the first stop, so the x stands there in either text. A second
    // tab goes on to the next stop, twice as far.
    EXPECT_FLOAT_EQ(columnOf("i\tx"), columnOf("mm\tx"));
    EXPECT_FLOAT_EQ(columnOf("i\t\tx"), 2 * columnOf("\tx"));
}

TEST(TextLayout, FindsTheLargestSizeThatFits) {
    const struct {
        std::string text;
        Vector2 area;
        float size;
    } cases[] = {
        {"Ab", {500, 27}, 20},         // by height: 20 times 1.35
        {"Ab", {500, 500}, 40},        // no more than asked for
        {"Epiglottis", {10, 500}, 10}, // no less either
    };
    for (const auto& [text, area, size] : cases)
        EXPECT_EQ(FittingSize(text, {}, area, 10, 40), size) << text;

    // The area is exactly as wide as the word at 23 and has height to spare, so only the width
    // holds the size back. Two words still fit at 23 on two lines; on a single line they need a
    // smaller size.
    const Vector2 area(WidthOf("Epiglottis", {.size = 23}), 500);
    EXPECT_EQ(FittingSize("Epiglottis", {}, area, 10, 40), 23) << "a word isn't cut for a larger size";
    EXPECT_EQ(FittingSize("Epiglottis Epiglottis", {}, area, 10, 40), 23) << "but lines are broken";
    EXPECT_LT(FittingSize("Epiglottis Epiglottis", {}, area, 10, 40, false), 23) << "unless they mustn't be";
}
