#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

struct FT_FaceRec_;
struct FT_LibraryRec_;
struct FT_Outline_;
struct hb_font_t;

namespace Engine {

/// How much of each pixel something covers; the top row first.
struct Coverage {
    int width = 0, height = 0;
    int left = 0, top = 0; // of the upper left corner, from the origin, y up
    std::vector<std::uint8_t> pixels;
};

/// Shared by all that draw outlines.
FT_LibraryRec_* FreeType();

/// What lies inside an outline, in 1/64 pixels, y up.
Coverage Rasterised(const FT_Outline_& outline);

/// One face of a font file, which may be built in ("content/fonts/…"). One that can't be read, or none, has
/// no characters.
class Font {
public:
    Font(const std::string& file, int face);
    ~Font();
    Font(const Font&) = delete;

    /// 0: it has none.
    std::uint32_t GlyphOf(char32_t character) const;
    std::uint32_t GlyphNamed(const std::string& name) const;

    /// Measures in the font's own units.
    hb_font_t* Shaping() const { return _shaping; }
    float UnitsPerSize() const { return _unitsPerSize; }

    /// A character at `pixels` a size, moved to the right by a share of a pixel.
    Coverage Draw(std::uint32_t glyph, float pixels, float shift) const;
    /// An icon of a font whose icons fill the size; the origin is its lower left corner.
    Coverage DrawIcon(std::uint32_t glyph, int pixels) const;

private:
    FT_FaceRec_* Face() const;
    /// Null when the font lacks it.
    FT_Outline_* OutlineOf(std::uint32_t glyph, float pixels, int loading) const;

    int _index;
    hb_font_t* _shaping = nullptr;
    float _unitsPerSize = 1000;
    mutable FT_FaceRec_* _face = nullptr; // only text that is shown needs it
    mutable float _pixels = 0;            // the face's present size
};

} // namespace Engine
