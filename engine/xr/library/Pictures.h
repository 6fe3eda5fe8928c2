#pragma once

#include "engine/Math.h"
#include "engine/xr/library/OpenXr.h"

#include <array>
#include <vector>

namespace Engine::OpenXr {

/// What the headset shows: both eyes side by side in one texture, which every device takes.
class Pictures {
public:
    /// Ends with the session.
    void BeginSession(XrInstance instance, XrSystemId system, XrSession session);
    void EndSession();

    /// Of one eye, in pixels.
    const Vector2& EyeSize() const { return _eye; }
    /// Copies what is bound for reading, whose top row comes first.
    void Take();
    bool HasAny() const { return _hasAny; }
    XrSwapchainSubImage Share(int eye) const;

private:
    XrSwapchain _swapchain = XR_NULL_HANDLE;
    std::vector<unsigned> _textures;
    unsigned _framebuffer = 0;
    Vector2 _eye{0};
    bool _hasAny = false;
};

} // namespace Engine::OpenXr
