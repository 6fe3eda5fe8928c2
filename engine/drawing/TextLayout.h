#pragma once

#include "engine/Math.h"
#include "engine/Record.h"

#include <cstdint>
#include <string_view>
#include <vector>

namespace Engine {

enum class FontStyle { Normal, Bold, Italic, BoldItalic };
ENUMERATION(FontStyle, Normal, Bold, Italic, BoldItalic)

enum class Alignment {
    UpperLeft,
    UpperCenter,
    UpperRight,
    MiddleLeft,
    MiddleCenter,
    MiddleRight,
    LowerLeft,
    LowerCenter,
    LowerRight
};
ENUMERATION(Alignment, UpperLeft, UpperCenter, UpperRight, MiddleLeft, MiddleCenter, MiddleRight, LowerLeft,
            LowerCenter, LowerRight)

struct TextStyle {
    float size = 17; // canvas units
    FontStyle style = FontStyle::Normal;
    int weight = 400;         // 400, 500 or 600; bold styles are heavier by themselves
    float lineHeight = 1.35f; // of the size
    Alignment alignment = Alignment::UpperLeft;
    bool evenDigits = false; // numbers in equal widths
    bool hyphenates = true;  // words that no line has room for
    // Simplified and traditional Chinese share many characters, but write them differently.
    bool traditionalChinese = false;
    friend bool operator==(const TextStyle&, const TextStyle&) = default;
};

/// A text broken into lines and set in glyphs, ready to be painted. Positions are canvas units from the
/// text's upper left corner, y up (so lines have negative y). The lines stand to each other as the alignment
/// says; where the text stands in an area, `CornerOf` tells.
struct TextLayout {
    struct Glyph {
        std::uint16_t font, index; // of the fonts that took part, and within it
        Vector2 position;          // of its origin on the baseline
    };
    std::vector<Glyph> glyphs;
    float fontSize = 0;
    Vector2 size{0}; // an empty text is one line high
    int lines = 0;
};

/// A place between characters as users see them.
struct TextCaret {
    std::size_t byte; // where in the text
    Vector2 position; // the line's lower end
};

/// `width` 0 never breaks lines. Fonts follow each other until one has the character.
TextLayout LayOutText(std::string_view text, const TextStyle& style, float width = 0);
/// Those of the same layout, in the text's order. Few texts are edited, so the others don't carry them.
std::vector<TextCaret> CaretsIn(std::string_view text, const TextStyle& style, float width = 0);
/// The largest size between the two at which the text fits into the area, in whole units. Without `wraps` its
/// lines aren't broken for it.
float FittingSize(std::string_view text, TextStyle style, const Vector2& area, float smallest, float largest,
                  bool wraps = true);
/// The text's upper left corner when it is aligned in the area.
Vector2 CornerOf(const TextLayout& layout, const Rect& area, Alignment alignment);

} // namespace Engine
