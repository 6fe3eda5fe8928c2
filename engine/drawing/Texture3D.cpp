/*
 * Takes a box of values and checks their number, so that DeviceTextures can hand them to the
 * driver as they are.
 */
#include "engine/drawing/Texture3D.h"

#include "engine/Require.h"
#include "engine/drawing/device/DeviceTextures.h"

namespace Engine {

namespace {

std::size_t BytesOf(Texture3D::Format format) {
    // In the order of `Format`: 2 x 2 x 2 places of `RGBA16F` take 8 * 8 = 64 bytes.
    constexpr std::size_t bytes[] = {1, 1, 2, 4, 8};
    return bytes[std::size_t(format)];
}

} // namespace

Texture3D::Texture3D(int width, int height, int depth, Format format, std::vector<std::uint8_t> values)
    : _width(width), _height(height), _depth(depth), _format(format), _values(std::move(values)) {
    Require(width > 0 && height > 0 && depth > 0 &&
                _values.size() == std::size_t(width) * height * depth * BytesOf(format),
            "A texture has a value for each of its places");
}

// Stands here because `OnDevice` is incomplete in the header.
Texture3D::~Texture3D() = default;

} // namespace Engine
