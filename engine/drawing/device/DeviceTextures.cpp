/*
 * Brings textures to the driver when they are first bound, and later just what has changed of
 * them. Bind has Current make the driver's texture, then Upload send the pixels that are waiting,
 * and then sets the finest level and the wrap. BindAsTarget shares Current, but clears a new
 * texture on the device instead of sending zeros. Volumes go up once, as a whole, and that can
 * fail. The destructors of both kinds just put names in a locked list, which FreeReleased empties
 * where the driver may be called.
 */
#include "engine/drawing/device/DeviceTextures.h"

#include "engine/Log.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <bit>
#include <cstring>
#include <string>

namespace Engine {

Texture::OnDevice::~OnDevice() {
    const std::scoped_lock lock(released->access);
    released->textures.push_back(texture);
    if (framebuffer)
        released->framebuffers.push_back(framebuffer);
}

Texture3D::OnDevice::~OnDevice() {
    const std::scoped_lock lock(released->access);
    // This is 0 if the upload failed, which the driver ignores when it deletes.
    released->textures.push_back(texture);
}

namespace {

// In the order of `Texture::Format`, which is the index.
constexpr struct {
    GLenum stored, channels, type;
} Formats[] = {
    {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE},
    {GL_R8, GL_RED, GL_UNSIGNED_BYTE},
    {GL_RGBA16F, GL_RGBA, GL_HALF_FLOAT},
    {GL_RGBA32F, GL_RGBA, GL_FLOAT},
};

// In the order of `Texture3D::Format`. Textures of whole numbers can't be filtered: with GL_LINEAR
// the one for `R8UI` would be incomplete.
constexpr struct {
    GLenum stored, channels, type;
    GLint filter;
} Formats3D[] = {
    {GL_R8, GL_RED, GL_UNSIGNED_BYTE, GL_LINEAR},    {GL_R8UI, GL_RED_INTEGER, GL_UNSIGNED_BYTE, GL_NEAREST},
    {GL_R16F, GL_RED, GL_HALF_FLOAT, GL_LINEAR},     {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE, GL_LINEAR},
    {GL_RGBA16F, GL_RGBA, GL_HALF_FLOAT, GL_LINEAR},
};

bool IsOpaque(const std::uint8_t* pixels, int width, int height, int stride) {
    constexpr std::uint8_t Opaque[4] = {0, 0, 0, 255};
    // Made from bytes, so that the mask meets the fourth one whatever the machine's byte order.
    const auto opaque = std::bit_cast<std::uint32_t>(Opaque);
    for (int y = 0; y < height; ++y) {
        // Stays the same while the opacities in the row are 255; a single 254 clears a bit for
        // good. Comparing once a row keeps the inner loop free of branches.
        std::uint32_t common = opaque;
        for (int x = 0; x < width; ++x) {
            std::uint32_t pixel;
            std::memcpy(&pixel, pixels + (std::size_t(y) * stride + x) * 4, sizeof pixel);
            common &= pixel;
        }
        if (common != opaque)
            return false;
    }
    return true;
}

std::vector<std::uint8_t> MultipliedByOpacity(const std::uint8_t* pixels, int width, int height, int stride) {
    // Without gaps between the rows, unlike the source, whose `stride` is in pixels.
    std::vector<std::uint8_t> multiplied(std::size_t(width) * height * 4);
    std::uint8_t* to = multiplied.data();
    for (int y = 0; y < height; ++y) {
        const std::uint8_t* from = pixels + std::size_t(y) * stride * 4;
        for (int x = 0; x < width; ++x, from += 4, to += 4) {
            const unsigned opacity = from[3];
            // Rounded to the nearest: 200 at opacity 128 gives (25600 + 127) / 255 = 100. Filters
            // and mipmaps can average multiplied colours without those of clear pixels showing.
            for (int i = 0; i < 3; ++i)
                to[i] = std::uint8_t((from[i] * opacity + 127) / 255);
            to[3] = from[3];
        }
    }
    return multiplied;
}

} // namespace

DeviceTextures::DeviceTextures(bool keepsCopies)
    : _released(std::make_shared<ReleasedTextures>()), _keepsCopies(keepsCopies) {}
DeviceTextures::~DeviceTextures() { FreeReleased(); }

Texture::OnDevice& DeviceTextures::Current(Texture& texture) {
    // The list of released names tells devices apart. A texture that is made here is left bound to
    // the active unit, but one that exists already is not, so Bind binds it itself.
    if (texture._device && texture._device->released == _released)
        return *texture._device;
    // New, or left over from a device that is gone.
    texture._device = std::make_unique<Texture::OnDevice>(_released);
    Texture::OnDevice& device = *texture._device;
    glGenTextures(1, &device.texture);
    glBindTexture(GL_TEXTURE_2D, device.texture);
    const bool mipmaps = texture._mipmaps == Texture::Mipmaps::Yes;
    if (mipmaps) {
        // 256 x 100 gets 8 levels more, from 128 down to 1.
        for (int size = std::max(texture._width, texture._height); size > 1; size /= 2)
            ++device.levels;
    }
    glTexStorage2D(GL_TEXTURE_2D, device.levels, Formats[std::size_t(texture._format)].stored, texture._width,
                   texture._height);
    // OpenGL ES 3.0 by itself doesn't filter 32-bit floats.
    const GLint filter = texture._format == Texture::Format::Floats ? GL_NEAREST : GL_LINEAR;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, mipmaps ? GL_LINEAR_MIPMAP_LINEAR : filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    // New storage holds anything at all. Without pixels to send it has to be cleared before it is
    // read; with them all are sent, even those that an earlier device already had.
    device.isUndefined = texture._pixels.empty();
    if (!device.isUndefined)
        texture._changed = {0, 0, texture._width, texture._height};
    return device;
}

void DeviceTextures::Upload(Texture& texture) {
    // The rows have no padding. By default the driver takes each to begin at a multiple of 4
    // bytes, and would step 8 bytes for a row of 5. The texture has to be bound by now.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    const auto& [stored, channels, type] = Formats[std::size_t(texture._format)];
    const std::size_t bytes = Texture::BytesOf(texture._format);
    if (std::exchange(texture._device->isUndefined, false)) {
        const std::vector<std::uint8_t> clear(std::size_t(texture._width) * texture._height * bytes);
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, texture._width, texture._height, channels, type,
                        clear.data());
    }
    const Texture::Area area = std::exchange(texture._changed, {0, 0, 0, 0});
    if (area.left == area.right)
        return;
    const int width = area.right - area.left, height = area.bottom - area.top;
    // Left 3 and top 2 in a texture 100 wide is pixel 203.
    const std::size_t first = std::size_t(area.top) * texture._width + area.left;
    // Multiplying opaque pixels changes nothing, so they go up without a copy.
    if (texture._format == Texture::Format::Color &&
        !IsOpaque(&texture._pixels[first * 4], width, height, texture._width)) {
        const auto pixels = MultipliedByOpacity(&texture._pixels[first * 4], width, height, texture._width);
        glTexSubImage2D(GL_TEXTURE_2D, 0, area.left, area.top, width, height, channels, type, pixels.data());
    } else {
        // The area is taken out of rows as long as the whole texture. This is set back below
        // because it holds for later uploads too, also of multiplied pixels, whose rows are just
        // as long as the area.
        glPixelStorei(GL_UNPACK_ROW_LENGTH, texture._width);
        glTexSubImage2D(GL_TEXTURE_2D, 0, area.left, area.top, width, height, channels, type,
                        &texture._pixels[first * bytes]);
        glPixelStorei(GL_UNPACK_ROW_LENGTH, 0);
    }
    if (texture._mipmaps == Texture::Mipmaps::Yes)
        glGenerateMipmap(GL_TEXTURE_2D);
    if (!texture._written && !_keepsCopies)
        texture._pixels = {};
}

void DeviceTextures::Bind(Texture& texture, int unit) {
    glActiveTexture(GL_TEXTURE0 + unit);
    Texture::OnDevice& device = Current(texture);
    glBindTexture(GL_TEXTURE_2D, device.texture);
    // Has to come before the finest level is set: the driver makes mipmaps from that level on, and
    // it must still be 0.
    Upload(texture);
    // With a limit of 2, a texture that has a single level stays at 0.
    const int finest = std::min(_mipmapLimit, device.levels - 1);
    if (std::exchange(device.finestLevel, finest) != finest)
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_BASE_LEVEL, finest);
    if (std::exchange(device.wrap, texture._wrap) != texture._wrap) {
        const GLint wrap = texture._wrap == Texture::Wrap::Mirror ? GL_MIRRORED_REPEAT : GL_CLAMP_TO_EDGE;
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
    }
}

void DeviceTextures::Bind(Texture3D& texture, int unit) {
    glActiveTexture(GL_TEXTURE0 + unit);
    // After a failure `_device` is there, with 0 for its name. So Bind logs the error once,
    // doesn't try again, and binds no volume.
    if (!texture._device) {
        if (const Result<> uploaded = Upload(texture); !uploaded)
            Log::Error(uploaded.Why());
    }
    glBindTexture(GL_TEXTURE_3D, texture._device->texture);
}

void DeviceTextures::Unbind(int unit) {
    glActiveTexture(GL_TEXTURE0 + unit);
    // A unit has a place for each kind of texture, and either may be in use.
    glBindTexture(GL_TEXTURE_2D, 0);
    glBindTexture(GL_TEXTURE_3D, 0);
}

Result<> DeviceTextures::Upload(Texture3D& texture) {
    // Unlike Bind, this tries again after a failure, as the values are still there then.
    if (texture._device && texture._device->texture != 0) {
        // The values were dropped after the upload, so another device couldn't get them.
        Require(texture._device->released == _released, "A volume stays with the device that drew it first");
        return {};
    }
    FreeReleased(); // two large ones may be more than there is room for
    // Set before anything can fail, since Bind reads it even after an error.
    texture._device = std::make_unique<Texture3D::OnDevice>(_released);
    const auto& [width, height, depth] = std::tie(texture._width, texture._height, texture._depth);
    const std::string size =
        std::to_string(width) + " x " + std::to_string(height) + " x " + std::to_string(depth);
    const int longest = LongestVolume();
    if (std::max({width, height, depth}) > longest)
        return Error("The graphics device shows volumes of at most " + std::to_string(longest) +
                     " values a side, and this one has " + size + ".");
    const auto& [stored, channels, type, filter] = Formats3D[std::size_t(texture._format)];
    // Errors wait until they are asked for, one with each call. Old ones would look like a lack of
    // room below.
    while (glGetError() != GL_NO_ERROR) // not about this
        ;
    GLuint name = 0;
    glGenTextures(1, &name);
    glBindTexture(GL_TEXTURE_3D, name);
    glTexStorage3D(GL_TEXTURE_3D, 1, stored, width, height, depth);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glTexSubImage3D(GL_TEXTURE_3D, 0, 0, 0, 0, width, height, depth, channels, type, texture._values.data());
    // Speaks for the storage and the values together. The name is kept in the texture only after
    // this, so a failure leaves 0 there.
    if (glGetError() != GL_NO_ERROR) {
        glDeleteTextures(1, &name);
        return Error("The graphics device has no room for a volume of " + size + " values.");
    }
    glTexParameteri(GL_TEXTURE_3D, GL_TEXTURE_MIN_FILTER, filter);
    glTexParameteri(GL_TEXTURE_3D, GL_TEXTURE_MAG_FILTER, filter);
    for (const GLenum side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T, GL_TEXTURE_WRAP_R})
        glTexParameteri(GL_TEXTURE_3D, side, GL_CLAMP_TO_EDGE);
    texture._device->texture = name;
    texture._values = std::vector<std::uint8_t>(); // "{}" would keep the memory
    return {};
}

int DeviceTextures::LongestVolume() const {
    GLint longest = 0;
    glGetIntegerv(GL_MAX_3D_TEXTURE_SIZE, &longest);
    return longest;
}

void DeviceTextures::BindAsTarget(Texture& texture) {
    Texture::OnDevice& device = Current(texture);
    // Made with the first use as a target; textures that are just read do without.
    if (!device.framebuffer) {
        glGenFramebuffers(1, &device.framebuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, device.framebuffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, device.texture, 0);
    }
    glBindFramebuffer(GL_FRAMEBUFFER, device.framebuffer);
    // Marked as cleared, or a later Bind would send zeros over what was drawn.
    if (std::exchange(device.isUndefined, false)) {
        glClearColor(0, 0, 0, 0);
        glClear(GL_COLOR_BUFFER_BIT);
    }
    glViewport(0, 0, texture._width, texture._height);
}

void DeviceTextures::FreeReleased() {
    const std::scoped_lock lock(_released->access);
    glDeleteFramebuffers(GLsizei(_released->framebuffers.size()), _released->framebuffers.data());
    glDeleteTextures(GLsizei(_released->textures.size()), _released->textures.data());
    // Emptied under the same lock, so that no name is deleted twice and none that is added
    // meanwhile gets lost.
    _released->framebuffers.clear();
    _released->textures.clear();
}

} // namespace Engine
