/*
 * Turns a text into positioned glyphs and cells, and remembers the results. Shaped looks into two
 * caches and calls Shape for a text that is in neither. Shape decodes the text, finds the
 * characters a user sees, splits them into runs of one font and script, and lets Append shape each
 * run with HarfBuzz. FindBreaks adds line breaks and syllables later, for texts that need them.
 * Caches, break iterators and the HarfBuzz buffer are shared without a lock, so calls must not
 * overlap.
 */
#include "engine/text/Shaping.h"

#include "engine/Require.h"
#include "engine/Text.h"
#include "engine/text/Syllables.h"

#include <hb.h>
#include <unicode/brkiter.h>
#include <unicode/uchar.h>

#include <algorithm>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <unordered_map>

namespace Engine {

namespace {

// Both members have the same length: bytes[i] is the offset in the UTF-8 text at which points[i]
// begins.
struct Characters {
    std::u32string points;
    std::vector<std::uint32_t> bytes; // where each begins
};

Characters Decoded(std::string_view text) {
    constexpr std::string_view Replacement = "\xEF\xBF\xBD";
    // The word joiner is ignorable by default, so HasAll accepts it from a font that has no glyph
    // for it.
    constexpr char32_t Invisible = 0x2060;
    Characters characters{ToCodePoints(text), {}};
    characters.bytes.reserve(characters.points.size());
    std::uint32_t byte = 0;
    for (char32_t& point : characters.points) {
        characters.bytes.push_back(byte);
        // U+FFFD may stand in the text itself, with three bytes, or replace a damaged byte. "a", a
        // damaged byte and "b" begin at 0, 1 and 2; with a real U+FFFD between them, "b" begins at
        // 4. This relies on ToCodePoints giving one U+FFFD for each damaged byte.
        const bool isDamage = point == U'\uFFFD' && !text.substr(byte).starts_with(Replacement);
        // Has to come before the replacement below: a control takes one or two bytes, but U+2060
        // would count as three.
        byte += isDamage || point < 0x80 ? 1 : point < 0x800 ? 2 : point < 0x10000 ? 3 : 4;
        // No font draws controls.
        if (point != U'\t' && (point < 0x20 || (point >= 0x7F && point < 0xA0)))
            point = Invisible;
    }
    return characters;
}

enum class Boundary { Character, Line };

icu::BreakIterator& Breaker(Boundary kind) {
    const auto make = [](Boundary kind) {
        UErrorCode error = U_ZERO_ERROR;
        const icu::Locale& locale = icu::Locale::getRoot();
        std::unique_ptr<icu::BreakIterator> breaker(
            kind == Boundary::Line ? icu::BreakIterator::createLineInstance(locale, error)
                                   : icu::BreakIterator::createCharacterInstance(locale, error));
        Require(U_SUCCESS(error) && breaker, "Unicode's rules for breaking texts are installed");
        return breaker;
    };
    // Two separate statics, so an iterator is built when its kind is first asked for and then
    // serves again with new texts.
    if (kind == Boundary::Line) {
        static const auto lines = make(Boundary::Line);
        return *lines;
    }
    static const auto characters = make(Boundary::Character);
    return *characters;
}

/// True for most texts. Each of their characters stands alone.
bool HasNoMarks(std::u32string_view points) {
    return std::ranges::all_of(points, [](char32_t point) { return point < 0x300; });
}

/// For each code point whether a boundary lies before it.
std::vector<bool> Boundaries(std::u32string_view points, Boundary kind) {
    std::vector<bool> boundaries(points.size(), true);
    if (kind == Boundary::Character && HasNoMarks(points))
        return boundaries;
    const icu::UnicodeString text = icu::UnicodeString::fromUTF32(
        reinterpret_cast<const UChar32*>(points.data()), std::int32_t(points.size()));
    icu::BreakIterator& breaker = Breaker(kind);
    breaker.setText(text);
    // ICU counts in UTF-16 units, where a code point above U+FFFF takes two. If such a one comes
    // first, the second code point is looked up at unit 2.
    std::int32_t unit = 0;
    for (std::size_t i = 0; i < points.size(); ++i) {
        boundaries[i] = breaker.isBoundary(unit);
        unit += points[i] > 0xFFFF ? 2 : 1;
    }
    return boundaries;
}

// No-break spaces do not count as blank, since u_isWhitespace leaves them out.
bool IsBlank(char32_t point) { return point == U'\t' || u_isWhitespace(UChar32(point)); }

/// Characters that one font draws in one script.
struct Run {
    // Indices of code points; `end` is one past the last.
    std::size_t first, end;
    FontId font;
    hb_script_t script;
};

std::vector<Run> RunsOf(std::u32string_view points, const std::vector<bool>& starts, const FontWish& wish) {
    std::vector<Run> runs;
    for (std::size_t i = 0, end = 0; i < points.size(); i = end) {
        // Goes on to the next boundary, so a character with its marks is not split between fonts.
        for (end = i + 1; end < points.size() && !starts[end];)
            ++end;
        hb_script_t script = hb_unicode_script(hb_unicode_funcs_get_default(), points[i]);
        // Marks and unknown characters count as common, which fits into a run of whatever script.
        if (script == HB_SCRIPT_INHERITED || script == HB_SCRIPT_UNKNOWN)
            script = HB_SCRIPT_COMMON;
        // A blank keeps the font before it, so the spaces between Georgian words do not cut the
        // run into pieces. After an emoji it is chosen anew, for that font's blanks are too wide.
        const bool follows = !runs.empty() && IsBlank(points[i]) && !IsEmojiFont(runs.back().font);
        const FontId font = follows ? runs.back().font : FontFor(points.substr(i, end - i), wish);
        if (!runs.empty() && runs.back().font == font &&
            (script == HB_SCRIPT_COMMON || runs.back().script == HB_SCRIPT_COMMON ||
             script == runs.back().script)) {
            runs.back().end = end;
            // A run that began with common characters takes the first real script it meets: in
            // "1a" the digit begins a common run, and the letter makes it Latin.
            if (runs.back().script == HB_SCRIPT_COMMON)
                runs.back().script = script;
        } else {
            runs.push_back({i, end, font, script});
        }
    }
    return runs;
}

/// Glyphs come in the characters' order; `cluster` is the index of the character they begin with.
hb_buffer_t* Shape(std::u32string_view points, const Run& run, bool evenDigits) {
    // One buffer for all calls. The result is overwritten by the next call, and the caller must
    // not destroy it.
    static hb_buffer_t* const buffer = hb_buffer_create();
    static const hb_language_t language = hb_language_from_string("und", -1);
    hb_buffer_clear_contents(buffer);
    // HarfBuzz gets the whole text and the range within it. It can thus see what surrounds the
    // run, and clusters are indices into the whole text, which Append relies on.
    hb_buffer_add_codepoints(buffer, reinterpret_cast<const hb_codepoint_t*>(points.data()),
                             int(points.size()), unsigned(run.first), int(run.end - run.first));
    hb_buffer_set_direction(buffer, HB_DIRECTION_LTR);
    hb_buffer_set_script(buffer, run.script);
    hb_buffer_set_language(buffer, language);
    hb_buffer_set_not_found_glyph(buffer, FontOf(run.font).GlyphOf(U'\u25A1')); // an empty square
    hb_buffer_set_flags(buffer, IsEmojiFont(run.font) ? HB_BUFFER_FLAG_REMOVE_DEFAULT_IGNORABLES
                                                      : HB_BUFFER_FLAG_DEFAULT); // what joins them is no sign
    // Room for the four features that can be set below; a fifth needs a larger array.
    hb_feature_t features[4];
    unsigned count = 0;
    const auto set = [&](hb_tag_t feature, unsigned value) {
        features[count++] = {feature, value, HB_FEATURE_GLOBAL_START, HB_FEATURE_GLOBAL_END};
    };
    if (evenDigits)
        set(HB_TAG('t', 'n', 'u', 'm'), 1);
    if (IsInterfaceFont(run.font)) {
        set(HB_TAG('c', 'v', '1', '1'), 1); // the plain, round "a"
        set(HB_TAG('c', 'a', 'l', 't'), 0); // would turn "->" into an arrow
        // Looking for letters to compose takes half of the time.
        if (HasNoMarks(points.substr(run.first, run.end - run.first)))
            set(HB_TAG('c', 'c', 'm', 'p'), 0);
    }
    hb_shape(FontOf(run.font).Shaping(), buffer, features, count);
    return buffer;
}

/// Cells that have no glyphs of their own share the room of the ligature before them.
void ShareLigatures(ShapedText& shaped, std::size_t firstOfRun) {
    std::pmr::vector<ShapedText::Cell>& cells = shaped.cells;
    for (std::size_t i = firstOfRun, end = 0; i < cells.size(); i = end) {
        for (end = i + 1; end < cells.size() && cells[end].isJoined;)
            ++end;
        // The last cell of a run reaches to the width so far, since the next run has not been
        // added yet.
        const float next = end < cells.size() ? cells[end].x : shaped.width;
        // When three cells share a glyph from 1.0 to 1.9, each gets 0.3, and they begin at 1.0,
        // 1.3 and 1.6.
        const float share = (next - cells[i].x) / float(end - i);
        for (std::size_t k = i + 1; k < end; ++k)
            cells[k].x = cells[i].x + float(k - i) * share;
    }
}

void Append(ShapedText& shaped, const Characters& characters, const std::vector<bool>& starts, const Run& run,
            bool evenDigits) {
    hb_buffer_t* buffer = Shape(characters.points, run, evenDigits);
    unsigned count = 0;
    const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
    const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer, &count);
    // Turns font units into shares of the font size.
    const float scale = 1 / FontOf(run.font).UnitsPerSize();
    const std::size_t firstOfRun = shaped.cells.size();
    unsigned next = 0;
    for (std::size_t i = run.first, end = 0; i < run.end; i = end) {
        for (end = i + 1; end < run.end && !starts[end];)
            ++end;
        ShapedText::Cell cell{characters.bytes[i], std::uint32_t(shaped.glyphs.size()), shaped.width};
        cell.isTab = characters.points[i] == U'\t';
        cell.isBlank = IsBlank(characters.points[i]);
        // No glyph begins in this character, so an earlier one draws it. In an "fi" ligature the
        // glyph has the cluster of the "f"; at the "i" the next cluster lies further on, or no
        // glyph is left. The first cell of a run has none before it to join.
        cell.isJoined = i > run.first && (next == count || infos[next].cluster >= end);
        // Takes several glyphs where a character has them, such as a letter and its mark. This
        // single pass needs clusters in ascending order.
        for (; next < count && infos[next].cluster < end; ++next) {
            const hb_glyph_position_t& place = positions[next];
            const Vector2 position(shaped.width + float(place.x_offset) * scale,
                                   float(place.y_offset) * scale);
            // A blank adds its advance to the width but no glyph to draw.
            if (!cell.isBlank)
                shaped.glyphs.push_back({run.font, std::uint16_t(infos[next].codepoint), position});
            shaped.width += float(place.x_advance) * scale;
        }
        shaped.hasTabs = shaped.hasTabs || cell.isTab;
        shaped.cells.push_back(cell);
    }
    // Waits until the run is complete, because a share depends on where the following cell begins.
    ShareLigatures(shaped, firstOfRun);
}

ShapedText Shape(std::string_view text, const ShapingStyle& style, std::pmr::memory_resource& memory) {
    const Characters characters = Decoded(text);
    const std::vector<bool> starts = Boundaries(characters.points, Boundary::Character);
    ShapedText shaped(memory);
    // There are at most as many cells as code points, and one more for the end. The caches' memory
    // takes nothing back before it is destroyed, so growing step by step would waste room.
    shaped.cells.reserve(characters.points.size() + 1);
    shaped.glyphs.reserve(characters.points.size());
    for (const Run& run : RunsOf(characters.points, starts, style.font))
        Append(shaped, characters, starts, run, style.evenDigits);
    // Closes the last cell: the glyphs of cell i run from its own `glyph` up to that of cell i +
    // 1. An empty text has this cell alone, and a CellCount of 0.
    shaped.cells.push_back({std::uint32_t(text.size()), std::uint32_t(shaped.glyphs.size()), shaped.width});
    return shaped;
}

// Keys own their text in the map and merely view it in a lookup, so a hit allocates no string.
template <class Text> struct CacheKey {
    Text text;
    int style;
};

struct CacheOrder {
    using is_transparent = void;
    template <class A, class B> bool operator()(const CacheKey<A>& a, const CacheKey<B>& b) const {
        return a.style == b.style && std::string_view(a.text) == std::string_view(b.text);
    }
    template <class A> std::size_t operator()(const CacheKey<A>& key) const {
        // The style is mixed in, so the same text in several styles does not give one hash.
        return std::hash<std::string_view>()(key.text) ^ std::size_t(key.style) * 0x9E3779B97F4A7C15;
    }
};

/// All that belongs to a text lies together, and texts in the order in which they came: a window asks for
/// them in the same one, and looking for each piece elsewhere would take longer than all the rest.
struct Cache {
    std::pmr::monotonic_buffer_resource memory{1 << 16};
    // Declared after `memory` so that it is destroyed first, while its memory still exists.
    std::pmr::unordered_map<CacheKey<std::pmr::string>, ShapedText, CacheOrder, CacheOrder> texts{&memory};
};

std::unique_ptr<Cache> recent = std::make_unique<Cache>(), older = std::make_unique<Cache>();

} // namespace

ShapedText& Shaped(std::string_view text, const ShapingStyle& style) {
    // What was used since the last change of guard survives the next one.
    constexpr std::size_t Most = 4096;
    // The three flags fill the bits below the weight, so different styles have different numbers:
    // 400 italic is 3202, 400 with even digits 3201.
    const CacheKey<std::string_view> key{text, style.font.weight * 8 + style.font.traditionalChinese * 4 +
                                                   style.font.italic * 2 + style.evenDigits};
    if (const auto found = recent->texts.find(key); found != recent->texts.end())
        return found->second;
    // The full cache becomes the older one, and the former older one is freed with its texts. This
    // ends references into it.
    if (recent->texts.size() >= Most)
        older = std::exchange(recent, std::make_unique<Cache>());
    // Taken after the exchange, so that it belongs to the cache that will hold the text.
    std::pmr::memory_resource& memory = recent->memory;
    CacheKey<std::pmr::string> own{std::pmr::string(text, &memory), key.style};
    const auto found = older->texts.find(key);
    if (found == older->texts.end())
        return recent->texts.emplace(std::move(own), Shape(text, style, memory)).first->second;
    // Made empty in the new cache's memory and then assigned: a pmr vector keeps its own memory
    // when assigned to, whereas a copy constructed from another would use the default one. Breaks
    // that were found come along.
    ShapedText& kept = recent->texts.emplace(std::move(own), ShapedText(memory)).first->second;
    kept = found->second;
    return kept;
}

void ForgetShaped() {
    // Both have to go, or a text set in the former fonts would come back from the older one.
    // References from Shaped end here.
    recent = std::make_unique<Cache>();
    older = std::make_unique<Cache>();
}

// The text must be the one that `shaped` was made from, as cells are matched to it by their bytes.
void FindBreaks(std::string_view text, ShapedText& shaped) {
    // Marked at once, so later calls for the same cached text cost nothing.
    if (std::exchange(shaped.breaksAreKnown, true))
        return;
    const Characters characters = Decoded(text);
    const std::vector<bool> breaks = Boundaries(characters.points, Boundary::Line),
                            syllables = Syllables(characters.points);
    std::size_t character = 0;
    // Leaves out the end cell, whose byte lies behind the last character and would carry the
    // search below past the end.
    for (ShapedText::Cell& cell : std::span(shaped.cells).first(shaped.CellCount())) {
        // Cells and bytes both ascend, so one walk through the text serves them all.
        while (characters.bytes[character] < cell.byte)
            ++character;
        // A break before a joined cell would cut through the glyph it shares.
        cell.mayBreakBefore = breaks[character] && !cell.isJoined;
        cell.beginsSyllable = syllables[character] && !cell.isJoined;
    }
}

} // namespace Engine
