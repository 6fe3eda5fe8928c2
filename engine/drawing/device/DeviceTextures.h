#pragma once

#include "engine/Result.h"
#include "engine/drawing/Texture.h"
#include "engine/drawing/Texture3D.h"

#include <memory>
#include <mutex>
#include <vector>

namespace Engine {

/// What waits to be freed where the driver may be called.
struct ReleasedTextures {
    std::mutex access;
    std::vector<unsigned> textures, framebuffers;
};

struct Texture::OnDevice {
    explicit OnDevice(std::shared_ptr<ReleasedTextures> released) : released(std::move(released)) {}
    ~OnDevice();

    std::shared_ptr<ReleasedTextures> released;
    unsigned texture = 0, framebuffer = 0;
    int levels = 1, finestLevel = 0;
    Wrap wrap = Wrap::Clamp;
    bool isUndefined = false; // the driver leaves whatever was in that memory
};

struct Texture3D::OnDevice {
    explicit OnDevice(std::shared_ptr<ReleasedTextures> released) : released(std::move(released)) {}
    ~OnDevice();

    std::shared_ptr<ReleasedTextures> released;
    unsigned texture = 0; // 0: the device doesn't take it
};

/// The driver's side of our textures. Colours are kept multiplied by their opacity, or clear pixels would
/// darken their neighbours.
class DeviceTextures {
public:
    /// `keepsCopies`: of pictures, for a further device.
    explicit DeviceTextures(bool keepsCopies = false);
    ~DeviceTextures();

    /// For shaders; uploads what has changed.
    void Bind(Texture& texture, int unit);
    void Bind(Texture3D& texture, int unit);
    /// Nothing is read there.
    void Unbind(int unit);
    /// Tells why the device doesn't take it.
    Result<> Upload(Texture3D& texture);
    int LongestVolume() const;
    /// For drawing into; the first row lies at the top, so everything is drawn upside down.
    void BindAsTarget(Texture& texture);
    /// 1 leaves out the finest level wherever there are mipmaps.
    void SetMipmapLimit(int level) { _mipmapLimit = level; }
    /// Frees what no longer has a texture. Those may go on any thread.
    void FreeReleased();

private:
    Texture::OnDevice& Current(Texture& texture);
    void Upload(Texture& texture);

    std::shared_ptr<ReleasedTextures> _released;
    const bool _keepsCopies;
    int _mipmapLimit = 0;
};

} // namespace Engine
