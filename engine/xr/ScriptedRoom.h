#pragma once

#include "engine/SceneObject.h"
#include "engine/xr/RoomView.h"

namespace Engine {

/// A room for people and tests without a device that shows theirs: a floor, and a table in front of the user.
/// What the camera would see of it is drawn in the scene.
class ScriptedRoom : public RoomView {
public:
    /// Where the device is, from the next frame on.
    Pose device;

    bool IsOffered() const override { return true; }
    void Begin() override;
    void End() override;
    bool IsWanted() const override { return _isShown; }
    void Update(HeadsetReport& report) override;

private:
    Handle<SceneObject> _picture;
    bool _isShown = false;
};

} // namespace Engine
