// OpenXR's header for graphics needs the types of these.
#include <EGL/egl.h>
#include <GLES3/gl3.h>

#include <GLES2/gl2ext.h>

#define XR_USE_PLATFORM_EGL
#define XR_USE_GRAPHICS_API_OPENGL_ES
#include "engine/xr/library/Pictures.h"

#include <openxr/openxr_platform.h>

#include <algorithm>

namespace Engine::OpenXr {

// Needs a current GL context and an empty object, since the textures are appended. The first eye's
// recommended size is used for both: 1440 by 1584 pixels would give a texture of 2880 by 1584.
void Pictures::BeginSession(XrInstance instance, XrSystemId system, XrSession session) {
    std::uint32_t count = 0;
    std::array<XrViewConfigurationView, 2> views{};
    views.fill({XR_TYPE_VIEW_CONFIGURATION_VIEW});
    NEED(xrEnumerateViewConfigurationViews(instance, system, XR_VIEW_CONFIGURATION_TYPE_PRIMARY_STEREO, 2,
                                           &count, views.data()));
    _eye = {views[0].recommendedImageRectWidth, views[0].recommendedImageRectHeight};

    // With a capacity of 0, OpenXR answers just the count; the second call then fills an array of
    // that size.
    NEED(xrEnumerateSwapchainFormats(session, 0, &count, nullptr));
    std::vector<std::int64_t> formats(count);
    NEED(xrEnumerateSwapchainFormats(session, count, &count, formats.data()));
    if (std::ranges::find(formats, std::int64_t(GL_SRGB8_ALPHA8)) == formats.end())
        throw std::runtime_error("The headset takes no pictures in sRGB");

    XrSwapchainCreateInfo info{XR_TYPE_SWAPCHAIN_CREATE_INFO};
    info.usageFlags = XR_SWAPCHAIN_USAGE_COLOR_ATTACHMENT_BIT | XR_SWAPCHAIN_USAGE_SAMPLED_BIT;
    info.format = GL_SRGB8_ALPHA8;
    info.sampleCount = info.faceCount = info.arraySize = info.mipCount = 1;
    info.width = std::uint32_t(_eye.x) * 2;
    info.height = std::uint32_t(_eye.y);
    NEED(xrCreateSwapchain(session, &info, &_swapchain));
    NEED(xrEnumerateSwapchainImages(_swapchain, 0, &count, nullptr));
    std::vector<XrSwapchainImageOpenGLESKHR> images(count, {XR_TYPE_SWAPCHAIN_IMAGE_OPENGL_ES_KHR});
    NEED(xrEnumerateSwapchainImages(_swapchain, count, &count,
                                    reinterpret_cast<XrSwapchainImageBaseHeader*>(images.data())));
    for (const XrSwapchainImageOpenGLESKHR& image : images)
        _textures.push_back(image.image);
    glGenFramebuffers(1, &_framebuffer);
}

// The swapchain and its textures go with the session, so they are merely forgotten here. The
// framebuffer is the program's own and has to be deleted, with the GL context current.
void Pictures::EndSession() {
    glDeleteFramebuffers(1, &_framebuffer);
    *this = {};
}

void Pictures::Take() {
    std::uint32_t image = 0;
    const XrSwapchainImageWaitInfo wait{XR_TYPE_SWAPCHAIN_IMAGE_WAIT_INFO, nullptr, XR_INFINITE_DURATION};
    // OpenXR demands this order: acquire an image, wait until the headset has stopped reading it,
    // draw, release. The one released last is what layers show, so a frame without a new picture
    // can repeat it.
    NEED(xrAcquireSwapchainImage(_swapchain, nullptr, &image));
    NEED(xrWaitSwapchainImage(_swapchain, &wait));
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, _framebuffer);
    glFramebufferTexture2D(GL_DRAW_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, _textures[image], 0);
    glDisable(GL_FRAMEBUFFER_SRGB_EXT); // the colours are finished: the driver must not encode them once more
    const int width = int(_eye.x) * 2, height = int(_eye.y);
    // The target's rows run from `height` down to 0, which turns the picture over: of 1584 rows,
    // the first lands in the last. The sizes are equal, so no pixel is blended.
    glBlitFramebuffer(0, 0, width, height, 0, height, width, 0, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    NEED(xrReleaseSwapchainImage(_swapchain, nullptr));
    _hasAny = true;
}

// The left eye is 0 and starts at x = 0; the right one is 1 and starts one eye's width further on.
XrSwapchainSubImage Pictures::Share(int eye) const {
    return {_swapchain, {{eye * int(_eye.x), 0}, {int(_eye.x), int(_eye.y)}}, 0};
}

} // namespace Engine::OpenXr
