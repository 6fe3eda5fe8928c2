#pragma once

#include "engine/Math.h"
#include "engine/Picture.h"

#include <memory>

namespace Engine {

/// A picture that can be drawn. It reaches the graphics driver when it is first drawn.
class Texture {
public:
    enum class Format { Color, Coverage }; // four bytes a pixel, or one
    enum class Mipmaps { No, Yes };

    explicit Texture(Picture picture, Mipmaps mipmaps = Mipmaps::Yes);
    /// One that is drawn into, or written piece by piece.
    Texture(int width, int height, Format format);
    ~Texture();

    int Width() const { return _width; }
    int Height() const { return _height; }
    /// Rows from the top, in the texture's format.
    void Write(int x, int y, int width, int height, const std::uint8_t* pixels);

private:
    friend class Drawing;
    struct OnDevice;

    int _width, _height;
    Format _format = Format::Color;
    Mipmaps _mipmaps = Mipmaps::No;
    std::vector<std::uint8_t> _pixels;
    bool _changed = true;
    std::unique_ptr<OnDevice> _device;
};
using TextureRef = std::shared_ptr<Texture>;

} // namespace Engine
