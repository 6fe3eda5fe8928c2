#pragma once

#include "engine/Component.h"
#include "engine/Event.h"
#include "engine/Record.h"
#include "engine/drawing/Camera.h"
#include "engine/xr/HeadsetReport.h"

namespace Engine {

/// While it is enabled, the user sees their own room behind what the camera shows, and the camera is where
/// their device is. The world's origin is where that was at first.
class ArSession : public Component {
public:
    RECORD(ArSession, _camera)

    /// Some devices say so a moment after the start.
    static bool IsOffered();
    const std::vector<FoundPlane>& Planes() const { return _report.planes; }
    /// The user has closed the camera, or hasn't allowed it.
    Event<> OnLost;

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    void OnUpdate(float seconds) override;

private:
    Handle<Camera> _camera;
    HeadsetReport _report;
    int _usualDivisor = 1;
};

} // namespace Engine
