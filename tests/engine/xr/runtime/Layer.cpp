// Debian's validation layer was built without OpenGL ES and refuses its structures. This one, above it, keeps
// them from it.
#include "tests/engine/xr/runtime/Loader.h"
#include "tests/engine/xr/runtime/Objects.h"

#include <cstring>
#include <vector>

namespace {

// CreateInstance fills both of these. Until it has run, neither Next nor the passing on in
// GetInstanceProcAddr has anything to call.
PFN_xrGetInstanceProcAddr getNext = nullptr;
XrInstance below = XR_NULL_HANDLE;

// Asks the layer or runtime below by name on each call. The cast is unchecked, so Function must be
// the type that belongs to the name.
template <class Function> Function Next(const char* name) {
    PFN_xrVoidFunction function = nullptr;
    getNext(below, name, &function);
    return reinterpret_cast<Function>(function);
}

/// Without a binding the session passes for one without pictures, if that extension is on.
XrResult CreateInstance(const XrInstanceCreateInfo* info, const LayerInfo* layer, XrInstance* instance) {
    // The caller's list is const, so it's copied to be extended. The copy has to live until
    // createInstance returns, since changed points into it.
    std::vector<const char*> extensions(info->enabledExtensionNames,
                                        info->enabledExtensionNames + info->enabledExtensionCount);
    extensions.push_back(XR_MND_HEADLESS_EXTENSION_NAME);
    XrInstanceCreateInfo changed = *info;
    changed.enabledExtensionCount = std::uint32_t(extensions.size());
    changed.enabledExtensionNames = extensions.data();
    LayerInfo rest = *layer;
    // The head of the list is this layer's own entry, which holds the functions of whatever comes
    // below. Passing the list on without it lets the next layer find its own entry at the head.
    rest.next = layer->next->next;
    getNext = layer->next->getInstanceProcAddr;
    const XrResult result = layer->next->createInstance(&changed, &rest, instance);
    below = *instance;
    return result;
}

XrResult CreateSession(XrInstance instance, const XrSessionCreateInfo* info, XrSession* session) {
    XrSessionCreateInfo changed = *info;
    if (const auto* binding =
            FindIn<XrGraphicsBindingEGLMNDX>(info->next, XR_TYPE_GRAPHICS_BINDING_EGL_MNDX)) {
        // The runtime's CreateSession reads this when its chain holds no binding, so it must be
        // filled before the call goes down.
        hiddenBinding = *binding;
        changed.next = binding->next;
    }
    return Next<PFN_xrCreateSession>("xrCreateSession")(instance, &changed, session);
}

/// OpenGL's structure has the same members.
XrResult EnumerateImages(XrSwapchain swapchain, std::uint32_t capacity, std::uint32_t* count,
                         XrSwapchainImageBaseHeader* out) {
    auto* const images = reinterpret_cast<XrSwapchainImageOpenGLESKHR*>(out);
    const auto rename = [&](XrStructureType from, XrStructureType to) {
        // When only the count is asked for, out is null and the loop touches nothing.
        for (std::uint32_t i = 0; out && i < capacity; ++i)
            images[i].type = images[i].type == from ? to : images[i].type;
    };
    rename(XR_TYPE_SWAPCHAIN_IMAGE_OPENGL_ES_KHR, XR_TYPE_SWAPCHAIN_IMAGE_OPENGL_KHR);
    const XrResult result =
        Next<PFN_xrEnumerateSwapchainImages>("xrEnumerateSwapchainImages")(swapchain, capacity, count, out);
    // Undone whatever the result, so the caller finds the types it wrote itself.
    rename(XR_TYPE_SWAPCHAIN_IMAGE_OPENGL_KHR, XR_TYPE_SWAPCHAIN_IMAGE_OPENGL_ES_KHR);
    return result;
}

XrResult GetInstanceProcAddr(XrInstance instance, const char* name, PFN_xrVoidFunction* function) {
    // The two replacements reach the originals through getNext, not through this function, so they
    // don't end up calling themselves.
    if (std::strcmp(name, "xrCreateSession") == 0)
        *function = reinterpret_cast<PFN_xrVoidFunction>(CreateSession);
    else if (std::strcmp(name, "xrEnumerateSwapchainImages") == 0)
        *function = reinterpret_cast<PFN_xrVoidFunction>(EnumerateImages);
    else
        return getNext(instance, name, function);
    return XR_SUCCESS;
}

} // namespace

EXPORTED XrResult xrNegotiateLoaderApiLayerInterface(const LoaderStruct*, const char*,
                                                     LayerRequest* request) {
    request->interfaceVersion = 1;
    request->apiVersion = XR_CURRENT_API_VERSION;
    request->getInstanceProcAddr = GetInstanceProcAddr;
    request->createInstance = CreateInstance;
    return XR_SUCCESS;
}
