#pragma once

#include "engine/xr/HeadsetSource.h"
#include "engine/xr/library/Controllers.h"
#include "engine/xr/library/Fingers.h"
#include "engine/xr/library/OpenXr.h"
#include "engine/xr/library/Pictures.h"

#include <array>
#include <chrono>
#include <optional>
#include <utility>

namespace Engine::OpenXr {

/// The system's headset. It may be connected, put on, taken off and disconnected at any time.
class Headset : public HeadsetSource {
public:
    Headset();
    ~Headset() override;

    bool IsThere() override;
    void Update(HeadsetReport& report) override;
    Vector2 EyeSize() const override { return _pictures.EyeSize(); }
    void Show(Picture picture) override;
    std::unique_ptr<Pacer> MakePacer() override;
    bool HasQuit() const override { return _hasQuit; }
    void Vibrate(HandSide side, float strength, float seconds) override;
    void ShowSurroundings(bool shown) override { _showsSurroundings = shown; }

    /// Until it wants the next picture. False while it wants none.
    bool WaitForFrame();

private:
    enum class Frame { None, Awaited, Begun };

    void TakeEvents();
    void TakeState(XrSessionState state);
    void Connect();
    void OpenSession();
    void CloseSession();
    void LocateHead(HeadsetReport& report);
    bool IsShown() const { return _timing.shouldRender && _isHeadSeen; }
    void EndFrame();
    /// Calls what needs the session. When that is lost meanwhile, it is closed.
    template <class Work> void During(const Work& work) {
        try {
            work();
        } catch (const SessionLost&) {
            CloseSession();
        }
    }

    struct Instance {
        Instance();
        ~Instance();
        XrInstance handle = XR_NULL_HANDLE;
        bool hasHandTracking = false;
    } _instance;
    Controllers _controllers;
    Fingers _fingers;
    Pictures _pictures;
    XrSystemId _system = XR_NULL_SYSTEM_ID;
    XrSession _session = XR_NULL_HANDLE;
    XrSessionState _state = XR_SESSION_STATE_UNKNOWN;
    XrSpace _floor = XR_NULL_HANDLE, _head = XR_NULL_HANDLE;
    std::optional<XrEnvironmentBlendMode> _surroundings; // how they are shown, where they can be
    XrEnvironmentBlendMode _usualMode = XR_ENVIRONMENT_BLEND_MODE_OPAQUE;
    Frame _frame = Frame::None;
    XrFrameState _timing{XR_TYPE_FRAME_STATE};
    std::array<XrView, 2> _eyes{}, _drawnEyes{}; // now, and in the last picture
    std::chrono::steady_clock::time_point _nextSearch{};
    bool _isRunning = false, _isHeadSeen = false, _hasQuit = false, _showsSurroundings = false;
    bool _isPictureNew = false;     // the headset hasn't got it yet
    std::optional<XrTime> _turnsAt; // the user tells it where ahead is, as if putting it on anew
};

} // namespace Engine::OpenXr
