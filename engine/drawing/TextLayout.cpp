/*
 * Breaks text into lines and places its glyphs, carets and, where a word must be cut, hyphens.
 * `Set` and `Fits` walk the text in the same way: `ParagraphAt` finds a paragraph, `Shaped` turns
 * it into cells and glyphs measured in shares of the size, and `LineFrom` takes one line after
 * another from it. `Set` hands each line to a `Typesetter`, which aligns them at the end, when the
 * widest is known. `Fits` places nothing and stops at the first line that is too much.
 */
#include "engine/drawing/TextLayout.h"

#include "engine/text/Shaping.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Engine {

namespace {

// Of the interface's font, in shares of the size. Other fonts stand on the same lines.
constexpr float Ascent = 0.969f, Descent = 0.241f;
// In sizes as well: at size 17 there is a stop every 34 units.
constexpr float TabStops = 2;
/// Canvas units. A label just as wide as its text must not wrap for a rounding error.
constexpr float Tolerance = 0.05f;

// Bold raises the weight to 700 at least, and a heavier one stays. The size isn't passed on, since
// shaped text is scaled here.
ShapingStyle ShapingOf(const TextStyle& style) {
    const bool bold = style.style == FontStyle::Bold || style.style == FontStyle::BoldItalic;
    const bool italic = style.style == FontStyle::Italic || style.style == FontStyle::BoldItalic;
    return {{bold ? std::max(style.weight, 700) : style.weight, italic, style.traditionalChinese},
            style.evenDigits};
}

/// The bytes of the line break that the text begins with.
std::size_t BreakAtStart(std::string_view text) {
    // "\r\n" comes first, or it would count as two breaks.
    for (const std::string_view lineBreak : {"\r\n", "\n", "\r", "\v", "\f", "\u0085", "\u2028", "\u2029"}) {
        if (text.starts_with(lineBreak))
            return lineBreak.size();
    }
    return 0;
}

struct Paragraph {
    std::size_t first, end; // without its line break
    std::size_t next;
    bool isLast;
};

// A break at the very end leaves an empty last paragraph, which gets a line of its own: "a\n"
// gives the bytes 0 to 1, then 2 to 2.
Paragraph ParagraphAt(std::string_view text, std::size_t first) {
    std::size_t end = first;
    for (; end < text.size(); ++end) {
        const auto byte = static_cast<unsigned char>(text[end]);
        // In UTF-8, U+0085 begins with C2, and U+2028 and U+2029 begin with E2. Any other byte
        // from 20 up can't begin a break and is skipped without comparing; a tab is compared,
        // matches nothing and stays in the paragraph.
        if (byte >= 0x20 && byte != 0xC2 && byte != 0xE2)
            continue;
        if (const std::size_t length = BreakAtStart(text.substr(end)))
            return {first, end, end + length, false};
    }
    return {first, end, end, true};
}

struct Line {
    std::size_t end;        // the first cell behind it
    float width;            // without blanks that hang over its end
    bool cutsWord = false;  // no better place was found
    bool hasHyphen = false; // which counts for its width
};

/// At the end of a line, measured in shares of the size.
struct Hyphen {
    ShapedText::Glyph glyph;
    float width = 0; // 0: there is none
};

Hyphen HyphenOf(const TextStyle& style) {
    // A width of 0 is what keeps `CutWord` from looking for syllables.
    if (!style.hyphenates)
        return {};
    const ShapedText& shaped = Shaped("-", ShapingOf(style));
    return {shaped.glyphs.front(), shaped.width};
}

/// As the lines of a paragraph are broken.
struct Measure {
    float size, room;
    Hyphen hyphen;
};

// The stop is always beyond `x`: with stops every 34 units, 10 goes to 34, and 34 to 68. A size of
// 0 has no stops and would divide by 0.
float NextTabStop(float x, float size) {
    const float stops = TabStops * size;
    return stops > 0 ? (std::floor(x / stops) + 1) * stops : x;
}

/// The word reaches to `x` before the cell `end`, which has no room on the line any more.
Line CutWord(std::size_t first, std::size_t end, float x, const ShapedText& shaped, const Measure& measure) {
    const float hyphen = measure.hyphen.width * measure.size;
    for (std::size_t i = end; i > first && hyphen > 0; --i) {
        const float width = x - (shaped.cells[end].x - shaped.cells[i].x) * measure.size + hyphen;
        if (shaped.cells[i].beginsSyllable && width <= measure.room + Tolerance)
            return {i, width, true, true};
    }
    return {end, x, true};
}

Line LineFrom(std::size_t first, std::string_view text, ShapedText& shaped, const Measure& measure) {
    const auto& [size, room, hyphen] = measure;
    const std::pmr::vector<ShapedText::Cell>& cells = shaped.cells;
    // The whole paragraph fits, the usual case, so no breaks are looked for. With tabs the shaped
    // width says nothing, as their stops depend on the place in the line.
    if (first == 0 && !shaped.hasTabs && shaped.width * size <= room + Tolerance)
        return {shaped.CellCount(), shaped.width * size};
    if (std::isfinite(room))
        FindBreaks(text, shaped);

    // An end equal to `first` means that no break has been passed yet.
    Line atBreak{first, 0};
    // `inked` stops at the last cell that isn't blank, while `x` goes on over the blanks.
    float x = 0, inked = 0;
    for (std::size_t i = first; i < shaped.CellCount(); ++i) {
        if (i > first && cells[i].mayBreakBefore)
            atBreak = {i, inked};
        // Reads the cell behind the current one, even for the last, so `cells` must hold one more
        // than `CellCount()`.
        const float end = cells[i].isTab ? NextTabStop(x, size) : x + (cells[i + 1].x - cells[i].x) * size;
        // Blanks never start a new line; they hang over the end.
        const bool fits = cells[i].isBlank || end <= room + Tolerance;
        if (!fits && atBreak.end > first)
            return atBreak;
        // A line takes at least one cell however narrow the room is, or the callers' loops would
        // never end. Joined cells aren't parted either, so they may reach beyond the room.
        if (!fits && i > first && !cells[i].isJoined)
            return CutWord(first, i, inked, shaped, measure);
        x = end;
        if (!cells[i].isBlank)
            inked = x;
    }
    // Blanks at the paragraph's end count as far as there is room: inked to 45 and blank to 55 in
    // a room of 50 gives 50.
    return {shaped.CellCount(), std::max(inked, std::min(x, room))};
}

float RoomIn(float width) { return width > 0 ? width : std::numeric_limits<float>::infinity(); }

// Relies on the order of `Alignment`, three to a row: `MiddleRight` is 5, which gives 1 across and
// 0.5 down.
Vector2 ShareOf(Alignment alignment) {
    return {float(int(alignment) % 3) / 2, float(int(alignment) / 3) / 2};
}

/// Adds line after line, each from the left.
class Typesetter {
public:
    // Keeps references, so what is passed must outlive it. `Add` comes once for each line,
    // `EndParagraph` after a paragraph's last line and `Align` once at the end.
    Typesetter(TextLayout& layout, std::vector<TextCaret>* carets, const TextStyle& style,
               const Hyphen& hyphen)
        : _layout(layout), _carets(carets), _style(style), _hyphen(hyphen) {
        _layout.fontSize = style.size;
    }

    void Add(const ShapedText& shaped, std::size_t first, const Line& line, std::size_t byte) {
        const float top = -float(_layout.lines) * _style.size * _style.lineHeight;
        const float bottom = top - _style.size * _style.lineHeight;
        // Centers the font's height in the line. At size 20 and line height 1.35 the line goes
        // from 0 to -27 and the baseline is at -20.78, which leaves 1.4 above the ascent and below
        // the descent.
        const float baseline = (top + bottom - (Ascent - Descent) * _style.size) / 2;
        _lastWidth = line.width;
        if (_share != 0)
            _lines.push_back({_layout.glyphs.size(), _carets ? _carets->size() : 0, line.width});
        float x = 0;
        for (std::size_t i = first; i < line.end;) {
            std::size_t end = shaped.hasTabs ? i : line.end; // of what stands before the next tab
            while (end < line.end && !shaped.cells[end].isTab)
                ++end;
            // Cells are measured from the paragraph's start; this moves the run to its place in
            // the line.
            const float shift = x - shaped.cells[i].x * _style.size;
            for (std::size_t k = shaped.cells[i].glyph; k < shaped.cells[end].glyph; ++k) {
                const ShapedText::Glyph& glyph = shaped.glyphs[k];
                _layout.glyphs.push_back(
                    {glyph.font, glyph.index, glyph.position * _style.size + Vector2(shift, baseline)});
            }
            // Steps over the tab, which has no glyphs placed but does get a caret.
            const std::size_t next = std::min(end + 1, line.end);
            for (std::size_t k = i; _carets && k < next; ++k) {
                const ShapedText::Cell& cell = shaped.cells[k];
                // Carets in blanks that hang over the end stay at the line's end.
                _carets->push_back(
                    {byte + cell.byte, {std::min(cell.x * _style.size + shift, line.width), bottom}});
            }
            x = NextTabStop(shaped.cells[end].x * _style.size + shift, _style.size);
            i = next;
        }
        if (line.hasHyphen) {
            const Vector2 place(line.width - _hyphen.width * _style.size, baseline);
            _layout.glyphs.push_back(
                {_hyphen.glyph.font, _hyphen.glyph.index, _hyphen.glyph.position * _style.size + place});
        }
        _layout.size = {std::max(_layout.size.x, line.width), -bottom};
        ++_layout.lines;
    }

    // `Add` sets a caret before each cell, so the one behind the last is missing. It is also the
    // only one of an empty paragraph.
    void EndParagraph(std::size_t byte) {
        if (_carets)
            _carets->push_back({byte, {_lastWidth, -_layout.size.y}});
    }

    void Align() {
        for (std::size_t i = 0; i < _lines.size(); ++i) {
            const bool isLast = i + 1 == _lines.size();
            const std::size_t endGlyph = isLast ? _layout.glyphs.size() : _lines[i + 1].firstGlyph;
            // In a layout 100 wide, a centered line of 60 moves by 20. Left aligned text has no
            // entries in `_lines`, so nothing moves.
            const float shift = (_layout.size.x - _lines[i].width) * _share;
            for (std::size_t k = _lines[i].firstGlyph; k < endGlyph; ++k)
                _layout.glyphs[k].position.x += shift;
            if (!_carets)
                continue;
            const std::size_t endCaret = isLast ? _carets->size() : _lines[i + 1].firstCaret;
            for (std::size_t k = _lines[i].firstCaret; k < endCaret; ++k)
                (*_carets)[k].position.x += shift;
        }
    }

private:
    struct SetLine {
        std::size_t firstGlyph, firstCaret;
        float width;
    };

    TextLayout& _layout;
    std::vector<TextCaret>* _carets; // if they are wanted
    const TextStyle& _style;
    const Hyphen& _hyphen;
    // Must be declared after `_style`, which it is computed from.
    const float _share = ShareOf(_style.alignment).x;
    std::vector<SetLine> _lines; // if they are to be aligned
    float _lastWidth = 0;
};

bool Fits(std::string_view text, const TextStyle& style, const Vector2& area, bool wraps) {
    // Without wrapping the room is endless, and the width is compared with the area below instead.
    // No hyphen is needed, because a cut word already means that the text doesn't fit.
    const Measure measure{style.size, RoomIn(wraps ? area.x : 0), {}};
    float height = 0;
    for (Paragraph paragraph{0, 0, 0, false}; !paragraph.isLast;) {
        paragraph = ParagraphAt(text, paragraph.next);
        const std::string_view part = text.substr(paragraph.first, paragraph.end - paragraph.first);
        ShapedText& shaped = Shaped(part, ShapingOf(style));
        std::size_t first = 0;
        do {
            const Line line = LineFrom(first, part, shaped, measure);
            height += style.size * style.lineHeight;
            if (line.cutsWord || height > area.y + Tolerance || line.width > RoomIn(area.x) + Tolerance)
                return false;
            first = line.end;
        } while (first < shaped.CellCount());
    }
    return true;
}

TextLayout Set(std::string_view text, const TextStyle& style, float width, std::vector<TextCaret>* carets) {
    TextLayout layout;
    const Measure measure{style.size, RoomIn(width), width > 0 ? HyphenOf(style) : Hyphen()};
    Typesetter typesetter(layout, carets, style, measure.hyphen);
    for (Paragraph paragraph{0, 0, 0, false}; !paragraph.isLast;) {
        paragraph = ParagraphAt(text, paragraph.next);
        const std::string_view part = text.substr(paragraph.first, paragraph.end - paragraph.first);
        ShapedText& shaped = Shaped(part, ShapingOf(style));
        layout.glyphs.reserve(layout.glyphs.size() + shaped.glyphs.size());
        std::size_t first = 0;
        // Runs at least once, so an empty paragraph still becomes a line.
        do {
            const Line line = LineFrom(first, part, shaped, measure);
            typesetter.Add(shaped, first, line, paragraph.first);
            first = line.end;
        } while (first < shaped.CellCount());
        typesetter.EndParagraph(paragraph.end);
    }
    typesetter.Align();
    return layout;
}

} // namespace

TextLayout LayOutText(std::string_view text, const TextStyle& style, float width) {
    return Set(text, style, width, nullptr);
}

std::vector<TextCaret> CaretsIn(std::string_view text, const TextStyle& style, float width) {
    std::vector<TextCaret> carets;
    Set(text, style, width, &carets);
    return carets;
}

float FittingSize(std::string_view text, TextStyle style, const Vector2& area, float smallest, float largest,
                  bool wraps) {
    // Halves the range between a size taken as fitting and one taken as too large. From 10 to 20
    // it starts with 10 and 21 and may try 15, 18, 16 and 17. The smallest size is never tried, so
    // it is returned even if the text doesn't fit.
    int fitting = int(std::ceil(smallest)), tooLarge = int(std::floor(largest)) + 1;
    while (tooLarge - fitting > 1) {
        const int middle = (fitting + tooLarge) / 2;
        style.size = float(middle);
        (Fits(text, style, area, wraps) ? fitting : tooLarge) = middle;
    }
    return float(fitting);
}

Vector2 CornerOf(const TextLayout& layout, const Rect& area, Alignment alignment) {
    // Text larger than the area gives negative values, so when centered it stands out equally on
    // both sides.
    const Vector2 free = (area.Size() - layout.size) * ShareOf(alignment);
    return {area.x + free.x, area.Top() - free.y};
}

} // namespace Engine
