#pragma once

#include "engine/xr/Pose.h"

#include <openxr/openxr.h>

#include <stdexcept>
#include <string>

namespace Engine::OpenXr {

/// The device is gone, and with it everything that was made for the session.
struct SessionLost {};

inline void Need(XrResult result, const char* call) {
    if (result == XR_ERROR_SESSION_LOST)
        throw SessionLost();
    if (XR_FAILED(result))
        throw std::runtime_error("The headset answers " + std::to_string(result) + " to " + call);
}
#define NEED(call) ::Engine::OpenXr::Need(call, #call)

/// Its space is right-handed, and looks along -z.
inline Pose FromDevice(const XrPosef& pose) {
    const XrQuaternionf& turn = pose.orientation;
    return {{pose.position.x, pose.position.y, -pose.position.z}, {turn.w, -turn.x, -turn.y, turn.z}};
}

constexpr XrPosef Origin{{0, 0, 0, 1}, {0, 0, 0}};

inline bool IsWhole(XrSpaceLocationFlags flags) {
    constexpr XrSpaceLocationFlags Valid =
        XR_SPACE_LOCATION_ORIENTATION_VALID_BIT | XR_SPACE_LOCATION_POSITION_VALID_BIT;
    return (flags & Valid) == Valid;
}

} // namespace Engine::OpenXr
