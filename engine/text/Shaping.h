#pragma once

#include "engine/Math.h"
#include "engine/text/FontChoice.h"

#include <cstdint>
#include <memory_resource>
#include <string_view>
#include <vector>

namespace Engine {

/// A text without line breaks, set in glyphs for every size at once: measures are shares of the font size.
struct ShapedText {
    /// A character as a user sees it, or a part of a ligature.
    struct Cell {
        std::uint32_t byte;  // where it begins in the text
        std::uint32_t glyph; // its first
        float x;             // where it begins, from the text's left
        bool isBlank = false, isTab = false;
        bool isJoined = false; // drawn by the glyphs of the cell before
        // Known only after a call of `FindBreaks`.
        bool mayBreakBefore = false;
        bool beginsSyllable = false; // within a word
    };
    struct Glyph {
        FontId font;
        std::uint16_t index;
        Vector2 position; // from where the baseline begins
    };
    explicit ShapedText(std::pmr::memory_resource& memory) : cells(&memory), glyphs(&memory) {}
    std::size_t CellCount() const { return cells.size() - 1; }

    std::pmr::vector<Cell> cells; // the last one stands for the text's end
    std::pmr::vector<Glyph> glyphs;
    float width = 0; // with tabs as wide as blanks
    bool hasTabs = false;
    bool breaksAreKnown = false;
};

struct ShapingStyle {
    FontWish font;
    bool evenDigits = false;
};

/// Remembers what it has shaped lately. The reference holds until the next call.
ShapedText& Shaped(std::string_view text, const ShapingStyle& style);
/// When there are more fonts.
void ForgetShaped();

/// Where a line may end, by Unicode's rules and, for Thai, a dictionary; and where a word can be divided.
void FindBreaks(std::string_view text, ShapedText& shaped);

} // namespace Engine
