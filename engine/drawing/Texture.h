#pragma once

#include "engine/Math.h"
#include "engine/drawing/Picture.h"

#include <memory>

namespace Engine {

/// A picture that can be drawn. It reaches the graphics driver when it is first drawn. Its coordinates begin
/// at the upper left.
class Texture {
public:
    /// Four bytes a pixel, or one; or four numbers that shaders read as they stand. Of half floats they get
    /// what lies between two pixels, of floats the nearest.
    enum class Format { Color, Coverage, HalfFloats, Floats };
    enum class Mipmaps { No, Yes };
    enum class Wrap { Clamp, Mirror }; // beyond its edges: their colour, or the picture turned around

    explicit Texture(Picture picture, Mipmaps mipmaps = Mipmaps::Yes);
    /// One that is drawn into, or written piece by piece. Clear at first.
    Texture(int width, int height, Format format);
    ~Texture();

    int Width() const { return _width; }
    int Height() const { return _height; }
    /// Rows from the top, in the texture's format. Not for one made from a picture.
    void Write(int x, int y, int width, int height, const std::uint8_t* pixels);
    void SetWrap(Wrap wrap) { _wrap = wrap; }
    /// All that was written, row by row.
    const std::uint8_t* Written() const { return _pixels.data(); }

private:
    friend class DeviceTextures;
    struct OnDevice;

    static std::size_t BytesOf(Format format);

    struct Area {
        int left, top, right, bottom;
    };

    int _width = 0, _height = 0;
    Format _format = Format::Color;
    Mipmaps _mipmaps = Mipmaps::No;
    Wrap _wrap = Wrap::Clamp;
    bool _written = false;             // piece by piece, so the pixels are kept
    std::vector<std::uint8_t> _pixels; // empty when nothing but the device has them
    Area _changed{0, 0, 0, 0};         // not yet on the device
    std::unique_ptr<OnDevice> _device;
};
using TextureRef = std::shared_ptr<Texture>;

} // namespace Engine
