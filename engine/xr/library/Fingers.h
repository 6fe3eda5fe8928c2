#pragma once

#include "engine/xr/HeadsetReport.h"
#include "engine/xr/library/OpenXr.h"

#include <array>

namespace Engine::OpenXr {

/// The user's bare hands, where the headset sees them.
class Fingers {
public:
    /// Whether the instance was made with the extension.
    Fingers(XrInstance instance, bool areOffered);

    void BeginSession(XrSession session);
    void EndSession() { _trackers = {}; }
    /// Leaves hands alone that hold a controller or aren't seen.
    void Read(XrSpace space, XrTime time, HeadsetReport& report) const;

private:
    PFN_xrCreateHandTrackerEXT _create = nullptr;
    PFN_xrLocateHandJointsEXT _locate = nullptr;
    std::array<XrHandTrackerEXT, 2> _trackers{};
};

} // namespace Engine::OpenXr
