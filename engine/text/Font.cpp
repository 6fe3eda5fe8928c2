#include "engine/text/Font.h"

#include "engine/Log.h"
#include "engine/files/Embedded.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_BBOX_H
#include FT_OUTLINE_H
#include <hb-ot.h>
#include <hb.h>

#include <algorithm>
#include <cmath>

namespace Engine {

FT_Library FreeType() {
    static const FT_Library library = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    return library;
}

Coverage Rasterised(const FT_Outline& outline) {
    FT_BBox box{};
    FT_Outline_Get_BBox(const_cast<FT_Outline*>(&outline), &box);
    const long left = box.xMin >> 6, bottom = box.yMin >> 6;
    const long right = (box.xMax + 63) >> 6, top = (box.yMax + 63) >> 6;
    constexpr long Largest = 4096; // an absurd outline draws nothing
    Coverage coverage;
    if (outline.n_points == 0 || right <= left || top <= bottom || right - left > Largest ||
        top - bottom > Largest)
        return coverage;
    coverage.width = int(right - left);
    coverage.height = int(top - bottom);
    coverage.left = int(left);
    coverage.top = int(top);
    coverage.pixels.resize(std::size_t(coverage.width) * std::size_t(coverage.height));

    FT_Outline moved = outline; // the points are shared, so they are moved back below
    FT_Outline_Translate(&moved, -left * 64, -bottom * 64);
    FT_Bitmap bitmap{};
    bitmap.width = unsigned(coverage.width);
    bitmap.rows = unsigned(coverage.height);
    bitmap.pitch = coverage.width;
    bitmap.buffer = coverage.pixels.data();
    bitmap.num_grays = 256;
    bitmap.pixel_mode = FT_PIXEL_MODE_GRAY;
    if (FT_Outline_Get_Bitmap(FreeType(), &moved, &bitmap) != 0)
        coverage = {};
    FT_Outline_Translate(&moved, left * 64, bottom * 64);
    return coverage;
}

namespace {

/// Null for a file that can't be read.
hb_blob_t* BlobOf(const std::string& file) {
    const std::optional<std::string> builtIn =
        file.starts_with("content/") ? ReadEmbedded(file) : std::nullopt;
    return builtIn ? hb_blob_create_or_fail(builtIn->data(), unsigned(builtIn->size()),
                                            HB_MEMORY_MODE_DUPLICATE, nullptr, nullptr)
                   : hb_blob_create_from_file_or_fail(file.c_str());
}

} // namespace

Font::Font(const std::string& file, int face) : _index(face) {
    hb_blob_t* blob = BlobOf(file);
    if (!blob && !file.empty())
        Log::Error("The font " + file + " can't be read");
    hb_face_t* shapingFace = hb_face_create(blob ? blob : hb_blob_get_empty(), unsigned(face));
    _unitsPerSize = float(std::max(1u, hb_face_get_upem(shapingFace)));
    _shaping = hb_font_create(shapingFace);
    hb_face_destroy(shapingFace);
    hb_blob_destroy(blob);
}

Font::~Font() {
    if (_face)
        FT_Done_Face(_face);
    hb_font_destroy(_shaping);
}

std::uint32_t Font::GlyphOf(char32_t character) const {
    hb_codepoint_t glyph = 0;
    hb_font_get_nominal_glyph(_shaping, character, &glyph);
    return glyph;
}

std::uint32_t Font::GlyphNamed(const std::string& name) const {
    return Face() ? FT_Get_Name_Index(_face, name.c_str()) : 0;
}

FT_Face Font::Face() const {
    if (_face)
        return _face;
    hb_blob_t* blob = hb_face_reference_blob(hb_font_get_face(_shaping));
    unsigned size = 0;
    // The shaping side keeps the file in memory as long as this font lives.
    const auto* data = reinterpret_cast<const FT_Byte*>(hb_blob_get_data(blob, &size));
    if (size > 0)
        FT_New_Memory_Face(FreeType(), data, FT_Long(size), _index, &_face);
    hb_blob_destroy(blob);
    return _face;
}

FT_Outline* Font::OutlineOf(std::uint32_t glyph, float pixels, int loading) const {
    if (!Face())
        return nullptr;
    if (pixels != _pixels) {
        FT_Set_Char_Size(_face, 0, FT_F26Dot6(std::lround(pixels * 64)), 72, 72);
        _pixels = pixels;
    }
    const bool loaded = FT_Load_Glyph(_face, glyph, FT_LOAD_NO_BITMAP | loading) == 0;
    return loaded && _face->glyph->format == FT_GLYPH_FORMAT_OUTLINE ? &_face->glyph->outline : nullptr;
}

Coverage Font::Draw(std::uint32_t glyph, float pixels, float shift) const {
    // Light hinting moves edges up and down only, so the widths that shaping counted on stay true.
    FT_Outline* outline = OutlineOf(glyph, pixels, FT_LOAD_TARGET_LIGHT);
    if (!outline)
        return {};
    FT_Outline_Translate(outline, std::lround(shift * 64), 0);
    return Rasterised(*outline);
}

Coverage Font::DrawIcon(std::uint32_t glyph, int pixels) const {
    FT_Outline* outline = OutlineOf(glyph, float(pixels), FT_LOAD_NO_HINTING);
    if (!outline)
        return {};
    FT_Outline_Translate(outline, 0, -FT_MulFix(_face->descender, _face->size->metrics.y_scale));
    return Rasterised(*outline);
}

} // namespace Engine
