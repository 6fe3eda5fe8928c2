#pragma once

#include "engine/xr/HeadsetReport.h"
#include "engine/xr/library/OpenXr.h"

#include <array>

namespace Engine::OpenXr {

/// What the user holds in both hands, whatever make it is.
class Controllers {
public:
    explicit Controllers(XrInstance instance);

    void BeginSession(XrSession session);
    /// Leaves hands alone whose controllers are asleep or put down. `space` is the user's floor.
    void Read(XrSession session, XrSpace space, XrTime time, HeadsetReport& report) const;
    void Vibrate(XrSession session, HandSide side, float strength, float seconds) const;

private:
    void Create(const char* name, const char* shownName, XrActionType type, XrAction& action);
    void Bind();
    XrPath PathOf(const std::string& text) const;
    /// The present value; nothing while the controller has no such part.
    template <class State>
    State Value(XrSession session, HandSide side, XrAction action, XrStructureType type,
                XrResult (*read)(XrSession, const XrActionStateGetInfo*, State*)) const;

    XrInstance _instance;
    XrActionSet _set = XR_NULL_HANDLE;
    XrAction _aim, _grip, _trigger, _squeeze, _stick, _vibration;
    XrAction _primary, _secondary, _menu, _stickPress;
    std::array<XrPath, 2> _paths{};
    std::array<XrSpace, 2> _aimSpaces{}, _gripSpaces{};
};

} // namespace Engine::OpenXr
