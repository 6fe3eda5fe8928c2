/*
 * Keeps a texture's pixels in memory, along with the area that has changed. A texture is made
 * either from a picture, scaled down if a side is too long, and then can't be written to, or empty
 * with a size and format, to be filled by `Write`.
 */
#include "engine/drawing/Texture.h"

#include "engine/drawing/device/DeviceTextures.h"

#include <algorithm>
#include <cstring>

namespace Engine {

namespace {

/// Every device takes this, and no screen shows more of a picture.
constexpr int LongestSide = 4096;

Picture Fitting(Picture picture) {
    const int longest = std::max(picture.width, picture.height);
    if (longest <= LongestSide)
        return picture;
    const auto shorter = [longest](int side) {
        // Sides of 524288 or more would overflow an `int` here. A side never becomes 0: 8192 by 1
        // gives 4096 by 1.
        return std::max(1, int(std::int64_t(side) * LongestSide / longest));
    };
    return Scaled(picture, shorter(picture.width), shorter(picture.height));
}

} // namespace

Texture::Texture(Picture picture, Mipmaps mipmaps) : _mipmaps(mipmaps) {
    Require(picture.width > 0 && picture.height > 0 &&
                picture.pixels.size() == std::size_t(picture.width) * picture.height * 4,
            "A texture's picture has pixels");
    Picture fitting = Fitting(std::move(picture));
    _width = fitting.width;
    _height = fitting.height;
    _pixels = std::move(fitting.pixels);
    _changed = {0, 0, _width, _height};
}

// Takes no memory for pixels yet; the first `Write` does.
Texture::Texture(int width, int height, Format format) : _width(width), _height(height), _format(format) {
    Require(width > 0 && height > 0, "A texture has a size");
}

Texture::~Texture() = default;

std::size_t Texture::BytesOf(Format format) {
    // Indexed by the format's value, so the order must match the enumeration.
    constexpr std::size_t bytes[] = {4, 1, 8, 16};
    return bytes[std::size_t(format)];
}

void Texture::Write(int x, int y, int width, int height, const std::uint8_t* pixels) {
    Require(x >= 0 && y >= 0 && width >= 0 && height >= 0 && x + width <= _width && y + height <= _height,
            "A texture is written inside its area");
    // Pixels that are there without a write came from a picture.
    Require(_pixels.empty() || _written, "A picture's texture stays as it is");
    if (width == 0 || height == 0)
        return;
    const std::size_t bytes = BytesOf(_format);
    // The first write makes room for the whole texture, with zeros where nothing is written.
    if (!std::exchange(_written, true))
        _pixels.resize(std::size_t(_width) * _height * bytes);
    for (int row = 0; row < height; ++row)
        std::memcpy(&_pixels[(std::size_t(y + row) * _width + x) * bytes], pixels + row * width * bytes,
                    width * bytes);
    // Equal sides mean that no change is noted. Joining with such an area would stretch the new
    // one to its corner. Otherwise the area grows around both: columns 10 to 20 and 50 to 60
    // become 10 to 60.
    const bool fresh = _changed.left == _changed.right;
    _changed = fresh ? Area{x, y, x + width, y + height}
                     : Area{std::min(_changed.left, x), std::min(_changed.top, y),
                            std::max(_changed.right, x + width), std::max(_changed.bottom, y + height)};
}

} // namespace Engine
