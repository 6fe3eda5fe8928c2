#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

struct FT_FaceRec_;
struct FT_Outline_;
struct hb_font_t;

namespace Engine {

/// How much of each pixel something covers; the top row first.
struct Coverage {
    int width = 0, height = 0;
    int left = 0, top = 0; // of the upper left pixel, from the origin on the baseline, y up
    std::vector<std::uint8_t> pixels;
};

/// What lies inside an outline, in 1/64 pixels, y up.
Coverage Rasterised(const FT_Outline_& outline);

/// One face of a font file. A file that can't be read has no characters.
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

    /// At `pixels` a size, moved to the right by a share of a pixel.
    Coverage Draw(std::uint32_t glyph, float pixels, float shift) const;

private:
    FT_FaceRec_* Face() const;

    int _index;
    hb_font_t* _shaping = nullptr;
    float _unitsPerSize = 1000;
    mutable FT_FaceRec_* _face = nullptr; // only text that is shown needs it
    mutable float _pixels = 0;            // the face's present size
};

} // namespace Engine
