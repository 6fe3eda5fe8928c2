#include "engine/xr/RoomView.h"

#include "engine/xr/DeviceHeadset.h"

#include <emscripten/emscripten.h>

// Only phones and tablets have `Module.room` (core/app/browser/handheld.js).
// clang-format off
EM_JS(bool, CanSeeRoom, (), { return Boolean(Module.room && Module.room.mode); });
EM_JS(bool, WantsToSeeRoom, (), { return Module.room.isWanted; });
EM_JS(void, SeeRoom, (bool isWanted), { isWanted ? Module.room.enter() : Module.room.leave(); });
// clang-format on

namespace Engine {

namespace {

/// The browser tells the same of it as of a headset's session.
class RoomOfPage : public RoomView {
public:
    bool IsOffered() const override { return CanSeeRoom(); }
    void Begin() override { SeeRoom(true); }
    void End() override { SeeRoom(false); }
    bool IsWanted() const override { return WantsToSeeRoom(); }
    void Update(HeadsetReport& report) override {
        if (_session->IsThere())
            _session->Update(report);
    }

private:
    std::unique_ptr<HeadsetSource> _session = FindDeviceHeadset();
};

} // namespace

std::unique_ptr<RoomView> FindRoomView() { return std::make_unique<RoomOfPage>(); }

} // namespace Engine
