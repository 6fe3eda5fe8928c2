/*
 * Chooses a font for one character as a user sees it, and opens font files when they are first
 * needed. FontFor walks the families in a fixed order, lets MayHave rule out those that cannot
 * hold the character, picks the file closest in style with Nearest, opens it through Find and
 * tests its glyphs with HasAll. A FontId is an index into Files, so ids, table and the array of
 * opened fonts must stay in step.
 */
#include "engine/text/FontChoice.h"

#include "engine/text/FontFiles.h"

#include <unicode/uchar.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <iterator>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

namespace Engine {

namespace {

// A row's position in the table below is its FontId. The header fixes the icons' font as 0, so
// that row has to stay first.
struct FontFile {
    enum class Family {
        Icons,
        Interface,
        Emoji,
        Noto,
        Georgian,
        Thai,
        ChineseNames, // 简体中文 and 繁體中文 in a list of languages, which needs no more of that large font
        SimplifiedChinese,
        TraditionalChinese,
        Symbols,
        MoreSymbols,
        Mathematics
    } family;
    int weight;
    bool italic;
    const char* file;
    // Which font of a collection to open. The two large Chinese families share the same .ttc files
    // and differ there in this index alone.
    int face = 0;
};
using Family = FontFile::Family;

// Families stand in the order in which they are asked for a character.
constexpr FontFile Files[] = {
    {Family::Icons, 400, false, "truetype/materialdesignicons-webfont/materialdesignicons-webfont.ttf"},
    {Family::Interface, 400, false, "opentype/inter/Inter-Regular.otf"},
    {Family::Interface, 500, false, "opentype/inter/Inter-Medium.otf"},
    {Family::Interface, 600, false, "opentype/inter/Inter-SemiBold.otf"},
    {Family::Interface, 700, false, "opentype/inter/Inter-Bold.otf"},
    {Family::Interface, 400, true, "opentype/inter/Inter-Italic.otf"},
    {Family::Interface, 500, true, "opentype/inter/Inter-MediumItalic.otf"},
    {Family::Interface, 600, true, "opentype/inter/Inter-SemiBoldItalic.otf"},
    {Family::Interface, 700, true, "opentype/inter/Inter-BoldItalic.otf"},
    {Family::Emoji, 400, false, "content/fonts/NotoEmoji-Regular.ttf"},
    {Family::Noto, 400, false, "truetype/noto/NotoSans-Regular.ttf"},
    {Family::Noto, 700, false, "truetype/noto/NotoSans-Bold.ttf"},
    {Family::Noto, 400, true, "truetype/noto/NotoSans-Italic.ttf"},
    {Family::Noto, 700, true, "truetype/noto/NotoSans-BoldItalic.ttf"},
    {Family::Georgian, 400, false, "truetype/noto/NotoSansGeorgian-Regular.ttf"},
    {Family::Georgian, 700, false, "truetype/noto/NotoSansGeorgian-Bold.ttf"},
    {Family::Thai, 400, false, "truetype/noto/NotoSansThai-Regular.ttf"},
    {Family::Thai, 700, false, "truetype/noto/NotoSansThai-Bold.ttf"},
    {Family::ChineseNames, 400, false, "content/fonts/ChineseNames-Regular.otf"},
    {Family::ChineseNames, 700, false, "content/fonts/ChineseNames-Bold.otf"},
    {Family::SimplifiedChinese, 400, false, "opentype/noto/NotoSansCJK-Regular.ttc", 2},
    {Family::SimplifiedChinese, 700, false, "opentype/noto/NotoSansCJK-Bold.ttc", 2},
    {Family::TraditionalChinese, 400, false, "opentype/noto/NotoSansCJK-Regular.ttc", 3},
    {Family::TraditionalChinese, 700, false, "opentype/noto/NotoSansCJK-Bold.ttc", 3},
    {Family::Symbols, 400, false, "truetype/noto/NotoSansSymbols-Regular.ttf"},
    {Family::MoreSymbols, 400, false, "truetype/noto/NotoSansSymbols2-Regular.ttf"},
    {Family::Mathematics, 400, false, "truetype/noto/NotoSansMath-Regular.ttf"},
};

/// Families of one script hold nothing else that would be asked of them.
bool MayHave(Family family, char32_t point) {
    const auto isIn = [point](char32_t first, char32_t last) { return point >= first && point <= last; };
    const bool isGeorgian = isIn(0x10A0, 0x10FF) || isIn(0x1C90, 0x1CBF) || isIn(0x2D00, 0x2D2F);
    const bool isThai = isIn(0x0E00, 0x0E7F);
    // Wider than its name: Hangul, kana and fullwidth forms count too, so the CJK files are asked
    // for them.
    const bool isChinese = isIn(0x1100, 0x11FF) || isIn(0x2E80, 0xA4CF) || isIn(0xA960, 0xA97F) ||
                           isIn(0xAC00, 0xD7FF) || isIn(0xF900, 0xFAFF) || isIn(0xFE30, 0xFE4F) ||
                           isIn(0xFF00, 0xFFEF) || isIn(0x20000, 0x3FFFF);
    switch (family) {
    case Family::Emoji:
        return u_hasBinaryProperty(UChar32(point), UCHAR_EMOJI) ||
               u_hasBinaryProperty(UChar32(point), UCHAR_EXTENDED_PICTOGRAPHIC); // newer ones, too
    case Family::Georgian:
        return isGeorgian;
    case Family::Thai:
        return isThai;
    case Family::ChineseNames:
    case Family::SimplifiedChinese:
    case Family::TraditionalChinese:
        return isChinese;
    // Keeps the general families from being opened for those scripts in vain. A Thai letter passes
    // over Interface and Noto and reaches the Thai file first.
    default:
        return !isGeorgian && !isThai && !isChinese;
    }
}
FontId Nearest(Family family, const FontWish& wish) {
    const auto distance = [&wish](const FontFile& file) {
        // A wrong slant costs 1000, more than the 300 between the lightest and the boldest file,
        // so slant goes before weight. For 500 italic, Noto's 400 italic lies at 100, its 700
        // italic at 200 and its upright 400 at 1100. Georgian has no italics, so 700 italic takes
        // its bold at 1000 over its regular at 1300.
        return std::abs(file.weight - wish.weight) + (file.italic == wish.italic ? 0 : 1000);
    };
    std::size_t nearest = 0;
    for (std::size_t i = 1; i < std::size(Files); ++i) {
        // Row 0 is a starting value and no match, unless icons are wanted. The first row of the
        // wanted family replaces it whatever its distance. Later ties keep the earlier row: 550
        // lies 50 from both 500 and 600, and gives 500.
        const bool first = Files[nearest].family != family;
        if (Files[i].family == family && (first || distance(Files[i]) < distance(Files[nearest])))
            nearest = i;
    }
    return FontId(nearest);
}

/// Null while its file is still on its way here.
const Font* Find(FontId id) {
    // A slot is filled once and does not move, so pointers into it stay valid.
    static std::array<std::optional<Font>, std::size(Files)> opened;
    std::optional<Font>& font = opened.at(id);
    if (!font) {
        // Only success fills the slot, so a file that was missing is asked for again at the next
        // call.
        const std::optional<std::string> file = FindFontFile(Files[id].file);
        if (!file)
            return nullptr;
        font.emplace(*file, Files[id].face);
    }
    return &*font;
}

bool HasAll(const Font& font, std::u32string_view character) {
    // Joiners and the like only shape the others.
    return std::ranges::all_of(character, [&font](char32_t point) {
        // Glyph 0 means that the font lacks the character.
        return font.GlyphOf(point) != 0 ||
               u_hasBinaryProperty(UChar32(point), UCHAR_DEFAULT_IGNORABLE_CODE_POINT);
    });
}

} // namespace

// Needs at least one code point, since the first is read without a check.
FontId FontFor(std::u32string_view character, const FontWish& wish) {
    const Family chinese = wish.traditionalChinese ? Family::TraditionalChinese : Family::SimplifiedChinese;
    Family order[] = {Family::Interface,   Family::Emoji,        Family::Noto, Family::Georgian,
                      Family::Thai,        Family::ChineseNames, chinese,      Family::Symbols,
                      Family::MoreSymbols, Family::Mathematics};
    constexpr char32_t AsEmoji = 0xFE0F; // asks for that of several forms, as behind the digit on a key
    // The digit 1 followed by U+FE0F and U+20E3 asks the emoji file first. A bare 1 stays with
    // Interface, although digits have the emoji property as well.
    if (character.find(AsEmoji) != character.npos)
        std::swap(order[0], order[1]);
    // The second round looks for the first code point alone, so a letter with a mark that no font
    // has beside it still gets a font that draws the letter.
    for (const std::u32string_view wanted : {character, character.substr(0, 1)}) {
        for (const Family family : order) {
            if (!MayHave(family, wanted[0]))
                continue;
            const FontId id = Nearest(family, wish);
            const Font* font = Find(id);
            if (!font) // texts are set anew when it has arrived
                return Nearest(Family::Interface, wish);
            if (HasAll(*font, wanted))
                return id;
        }
    }
    return Nearest(Family::Interface, wish);
}

// The id is not checked here and has to be an index into Files, as those from FontFor are.
bool IsInterfaceFont(FontId id) { return Files[id].family == Family::Interface; }
bool IsEmojiFont(FontId id) { return Files[id].family == Family::Emoji; }

const Font& FontOf(FontId id) {
    // Returned while the font's file is pending, so callers get a valid reference in either case.
    static const Font none("", 0);
    const Font* font = Find(id);
    return font ? *font : none;
}

} // namespace Engine
