#include "engine/text/Atlas.h"

#include "engine/Log.h"
#include "engine/text/IconPath.h"

#include <algorithm>

namespace Engine {

namespace {

constexpr int Gap = 2; // so that nothing shows its neighbour's edge when it is turned or enlarged
constexpr std::size_t MostPages = 8;
// A program that has just started shows little, and fresh memory is slow.
constexpr int FirstSide = 256, LargestSide = 1024;

Coverage DrawIcon(const Sprite& sprite, int pixels) {
    if (sprite.path.empty())
        return FontOf(IconFont).DrawIcon(FontOf(IconFont).GlyphNamed(sprite.glyph), pixels);
    const Result<IconPath> path = IconPath::Parse(sprite.path);
    return path ? path->Draw(sprite.stroke, pixels) : Coverage();
}

} // namespace

template <class Draw> AtlasPatch Atlas::Find(std::uint64_t key, const Draw& draw) {
    auto found = _patches.find(key);
    if (found == _patches.end()) {
        const AtlasPatch packed = Pack(draw()); // may forget others, so it comes first
        found = _patches.emplace(key, packed).first;
    }
    _pages[found->second.page].lastUse = ++_uses;
    return found->second;
}

AtlasPatch Atlas::Glyph(FontId font, std::uint32_t glyph, float pixels, int quarters) {
    const std::uint64_t key =
        std::uint64_t(pixels * 4) << 32 | std::uint64_t(font) << 20 | glyph << 2 | quarters;
    return Find(key, [&] { return FontOf(font).Draw(glyph, pixels, float(quarters) / 4); });
}

AtlasPatch Atlas::Icon(const Sprite& sprite, int pixels) {
    constexpr std::uint64_t IsIcon = std::uint64_t(1) << 63;
    const std::string& look = sprite.path.empty() ? sprite.glyph : sprite.path;
    const std::uint32_t number = _icons.emplace(look, std::uint32_t(_icons.size())).first->second;
    const std::uint64_t stroke = std::uint64_t(sprite.stroke * 8) & 0xFFF;
    return Find(IsIcon | stroke << 48 | std::uint64_t(pixels) << 32 | number,
                [&] { return DrawIcon(sprite, pixels); });
}

AtlasPatch Atlas::Pack(const Coverage& coverage) {
    AtlasPatch patch;
    patch.left = std::int16_t(coverage.left);
    patch.top = std::int16_t(coverage.top);
    if (_pages.empty())
        MakeRoom();
    const bool isDrawn = coverage.width > 0 && std::max(coverage.width, coverage.height) <= LargestSide / 2;
    if (isDrawn) {
        patch.width = std::int16_t(coverage.width);
        patch.height = std::int16_t(coverage.height);
        while (!PlaceIn(_pages[_open], patch))
            MakeRoom();
        _pages[_open].texture->Write(patch.x, patch.y, patch.width, patch.height, coverage.pixels.data());
    }
    patch.page = _open;
    return patch;
}

bool Atlas::PlaceIn(Page& page, AtlasPatch& patch) {
    const int width = patch.width + Gap, height = patch.height + Gap, side = page.texture->Width();
    Shelf* lowest = nullptr;
    for (Shelf& shelf : page.shelves) {
        if (shelf.height >= height && shelf.end + width <= side && (!lowest || shelf.height < lowest->height))
            lowest = &shelf;
    }
    const int top = page.shelves.back().y + page.shelves.back().height;
    const bool wastes = !lowest || lowest->height > height + height / 4 + 2;
    if (wastes && top + height <= side && Gap + width <= side)
        lowest = &page.shelves.emplace_back(Shelf{top, height, Gap});
    if (!lowest)
        return false;
    patch.x = std::int16_t(lowest->end);
    patch.y = std::int16_t(lowest->y);
    lowest->end += width;
    return true;
}

void Atlas::MakeRoom() {
    const auto textureOf = [](int side) {
        return std::make_shared<Texture>(side, side, Texture::Format::Coverage);
    };
    if (!_pages.empty() && _pages[_open].texture->Width() < LargestSide) {
        TextureRef& texture = _pages[_open].texture;
        const TextureRef small = std::exchange(texture, textureOf(texture->Width() * 2));
        texture->Write(0, 0, small->Width(), small->Height(), small->Written());
        return;
    }
    const int side = _pages.empty() ? FirstSide : LargestSide;
    _open = std::uint16_t(_pages.size());
    if (_pages.size() < MostPages) {
        _pages.emplace_back();
    } else {
        const auto oldest = std::ranges::min_element(_pages, {}, &Page::lastUse);
        _open = std::uint16_t(oldest - _pages.begin());
        std::erase_if(_patches, [this](const auto& known) { return known.second.page == _open; });
    }
    constexpr std::uint8_t covered = 255;
    Page& page = _pages[_open];
    page.texture = textureOf(side);
    page.texture->Write(0, 0, 1, 1, &covered);
    page.shelves = {{0, 1 + Gap, LargestSide}};
}

} // namespace Engine
