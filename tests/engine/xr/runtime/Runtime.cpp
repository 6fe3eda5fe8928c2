/*
 * Holds the state that the runtime's sources share, and is where OpenXR's loader enters. The
 * loader negotiates first, receives GetInstanceProcAddr and finds each function by name in the
 * tables of sessions and input.
 */
#include "tests/engine/xr/runtime/Loader.h"
#include "tests/engine/xr/runtime/Objects.h"

#include <algorithm>

__attribute__((visibility("default"))) SimulatedHeadset TheHeadset;
Objects objects;
XrGraphicsBindingEGLMNDX hiddenBinding{};

std::string TextOf(XrPath path) { return path ? objects.paths.at(path - 1) : ""; }

XrPath PathOf(const std::string& text) {
    const auto place = std::ranges::find(objects.paths, text);
    // Numbers start at 1, since 0 is OpenXR's null path: the first text gets 1 and TextOf(1) reads
    // element 0. For a new text, place is the end, which already gives the number it will have
    // once appended.
    const auto path = XrPath(place - objects.paths.begin() + 1);
    if (place == objects.paths.end())
        objects.paths.push_back(text);
    return path;
}

XrSpaceLocationFlags FlagsOf(SimulatedHeadset::Tracking tracking) {
    constexpr XrSpaceLocationFlags Valid =
        XR_SPACE_LOCATION_ORIENTATION_VALID_BIT | XR_SPACE_LOCATION_POSITION_VALID_BIT;
    constexpr XrSpaceLocationFlags Tracked =
        XR_SPACE_LOCATION_ORIENTATION_TRACKED_BIT | XR_SPACE_LOCATION_POSITION_TRACKED_BIT;
    return tracking == SimulatedHeadset::Tracking::Lost   ? 0
           : tracking == SimulatedHeadset::Tracking::Seen ? Valid | Tracked
                                                          : Valid;
}

namespace {

XrResult GetInstanceProcAddr(XrInstance, const char* name, PFN_xrVoidFunction* function) {
    *function = nullptr;
    // An unknown name leaves the null from above, and that decides the result.
    for (const Functions* functions : {&SessionFunctions(), &InputFunctions()}) {
        if (const auto found = functions->find(name); found != functions->end())
            *function = found->second;
    }
    return *function ? XR_SUCCESS : XR_ERROR_FUNCTION_UNSUPPORTED;
}

} // namespace

EXPORTED XrResult xrNegotiateLoaderRuntimeInterface(const LoaderStruct*, RuntimeRequest* request) {
    request->interfaceVersion = 1;
    request->apiVersion = XR_CURRENT_API_VERSION;
    request->getInstanceProcAddr = GetInstanceProcAddr;
    return XR_SUCCESS;
}
