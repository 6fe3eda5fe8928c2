#pragma once

#include "engine/Handle.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/Texture.h"
#include "engine/text/FontChoice.h"

#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

namespace Engine {

/// Where something stands in a page of the atlas, in pixels.
struct AtlasPatch {
    std::uint16_t page = 0;
    std::int16_t x = 0, y = 0, width = 0, height = 0; // `y` from the top
    std::int16_t left = 0, top = 0;                   // of the upper left corner, from the origin, y up
};

/// Glyphs and icons, drawn at the size at which they are shown and packed into a few textures. The first
/// pixel of each is covered, so that plain shapes can be drawn together with glyphs. When all are full, the
/// one that was unused for longest is begun anew; whoever painted with the old one keeps that.
class Atlas : public Tracked {
public:
    /// `pixels` in whole quarters; `quarters` of a pixel by which the glyph stands further to the right.
    AtlasPatch Glyph(FontId font, std::uint32_t glyph, float pixels, int quarters);
    /// The origin is the icon's lower left corner.
    AtlasPatch Icon(const Sprite& sprite, int pixels);

    const TextureRef& TextureOf(std::uint16_t page) const { return _pages[page].texture; }

private:
    struct Shelf {
        int y, height, end;
    };
    struct Page {
        TextureRef texture;
        std::vector<Shelf> shelves;
        std::uint64_t lastUse = 0;
    };

    template <class Draw> AtlasPatch Find(std::uint64_t key, const Draw& draw);
    AtlasPatch Pack(const Coverage& coverage);
    bool PlaceIn(Page& page, AtlasPatch& patch);
    void MakeRoom();

    std::vector<Page> _pages;
    std::uint16_t _open = 0; // the page that still has room
    std::unordered_map<std::uint64_t, AtlasPatch> _patches;
    std::unordered_map<std::string, std::uint32_t> _icons; // numbers for what draws them
    std::uint64_t _uses = 0;
};

} // namespace Engine
