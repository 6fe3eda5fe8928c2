#pragma once

#include "engine/Handle.h"
#include "engine/xr/HeadsetReport.h"

#include <memory>

namespace Engine {

/// What a phone or tablet needs to show the user's own room: its camera's picture stands behind the
/// program's, wherever that is transparent.
class RoomView {
public:
    virtual ~RoomView() = default;

    virtual bool IsOffered() const = 0;
    /// The user may be asked first, and may refuse.
    virtual void Begin() = 0;
    virtual void End() = 0;
    /// False once it has ended by itself, or couldn't begin.
    virtual bool IsWanted() const = 0;
    /// Once a frame: where the device is (as a head), its one eye, and the planes that it has found.
    virtual void Update(HeadsetReport& report) = 0;
};

/// The system's; null where it has none.
std::unique_ptr<RoomView> FindRoomView();

/// The one in use: `Runtime::Current().Single<PresentRoomView>()`.
struct PresentRoomView : Tracked {
    std::unique_ptr<RoomView> view = FindRoomView();
};

} // namespace Engine
