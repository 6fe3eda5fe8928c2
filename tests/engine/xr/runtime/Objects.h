#pragma once

#define XR_NO_PROTOTYPES
#include <EGL/egl.h>
#include <GLES3/gl3.h>

#include "engine/xr/Pose.h"
#include "tests/engine/xr/runtime/SimulatedHeadset.h"

#define XR_USE_PLATFORM_EGL
#define XR_USE_GRAPHICS_API_OPENGL_ES
#include <openxr/openxr.h>
#include <openxr/openxr_platform.h>

#include <array>
#include <deque>
#include <map>
#include <set>
#include <string>

// A handle is a pointer to the type of its name.

struct XrInstance_T {};
struct XrActionSet_T {
    bool isAttached = false;
};
struct XrAction_T {
    XrActionSet set;
    XrActionType type;
    std::map<std::string, std::set<std::string>> paths; // by interaction profile
};
struct XrSpace_T {
    XrReferenceSpaceType reference; // of an action's space: XR_REFERENCE_SPACE_TYPE_MAX_ENUM
    XrAction action;
    std::string hand;
    Engine::Pose offset;
};
struct XrHandTrackerEXT_T {
    SimulatedHeadset::Side side;
};
struct XrSwapchain_T {
    XrSwapchainCreateInfo info;
    std::array<GLuint, 3> images{};
    std::uint32_t next = 0;
    enum { Free, Acquired, Awaited } state = Free;
    int shown = -1;
};
struct XrSession_T {
    XrGraphicsBindingEGLMNDX binding;
    XrSessionState state = XR_SESSION_STATE_UNKNOWN;
    bool isRunning = false, isLost = false, hasFrame = false;
    enum { Idle, Awaited, Begun } frame = Idle;
};

/// All that a program has made. It stays until the next instance, since the validation layer trips over a
/// destroyed object's address that comes back.
struct Objects {
    std::deque<XrEventDataBuffer> events;
    std::deque<std::string> paths;
    std::deque<XrActionSet_T> sets;
    std::deque<XrAction_T> actions;
    std::deque<XrSpace_T> spaces;
    std::deque<XrHandTrackerEXT_T> trackers;
    std::deque<XrSwapchain_T> swapchains;
    std::deque<XrSession_T> sessions;
    XrInstance_T instance;
    XrSession session = nullptr;
    bool hasAskedRequirements = false;
    std::map<std::string, float> inputs; // as they were at the last synchronisation
    int frame = 0;

    XrTime Now() const { return 1'000'000'000 + XrTime(frame) * 11'111'111; }
};
extern Objects objects;
/// What the layer beside Debian's has taken from the session's creation.
extern XrGraphicsBindingEGLMNDX hiddenBinding;

template <class Wanted> const Wanted* FindIn(const void* chain, XrStructureType type) {
    const auto* link = static_cast<const XrBaseInStructure*>(chain);
    while (link && link->type != type)
        link = link->next;
    return reinterpret_cast<const Wanted*>(link);
}

/// What every xrEnumerate… does: first the count, then the elements.
template <class Write>
XrResult List(std::size_t size, std::uint32_t capacity, std::uint32_t* count, const Write& write) {
    *count = std::uint32_t(size);
    if (capacity != 0 && capacity < size)
        return XR_ERROR_SIZE_INSUFFICIENT;
    for (std::size_t i = 0; capacity != 0 && i < size; ++i)
        write(i);
    return XR_SUCCESS;
}

inline Engine::Pose FromXr(const XrPosef& pose) {
    return {{pose.position.x, pose.position.y, pose.position.z},
            {pose.orientation.w, pose.orientation.x, pose.orientation.y, pose.orientation.z}};
}
inline XrPosef ToXr(const Engine::Pose& pose) {
    const auto& [place, turn] = pose;
    return {{turn.x, turn.y, turn.z, turn.w}, {place.x, place.y, place.z}};
}
inline Engine::Pose Inverse(const Engine::Pose& pose) {
    const Engine::Quaternion back = glm::conjugate(pose.rotation);
    return {back * -pose.position, back};
}

std::string TextOf(XrPath path);
XrPath PathOf(const std::string& text);

/// Where a space is, seen from the floor.
SimulatedHeadset::Device Locate(const XrSpace_T& space);
/// A lost device keeps no pose; a guessed one has a pose, but isn't tracked.
XrSpaceLocationFlags FlagsOf(SimulatedHeadset::Tracking tracking);

/// A function that OpenXR's loader may ask for, among those of one source.
using Functions = std::map<std::string, PFN_xrVoidFunction>;
const Functions& SessionFunctions();
const Functions& InputFunctions();
