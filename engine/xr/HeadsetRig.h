#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/xr/HeadsetReport.h"

namespace Engine {

class Camera;
class TrackedHand;

/// The user in the world. Its object is the middle of their floor: move it, and they are elsewhere. The
/// camera below it is their eyes, and each `TrackedHand` one of their hands.
class HeadsetRig : public Component {
public:
    RECORD(HeadsetRig)
    /// The active one; null without.
    static Handle<HeadsetRig> Current();

    /// Null without a camera.
    Handle<Camera> Eyes() const;
    /// The one that the user has in use; null while it isn't seen.
    Handle<TrackedHand> HandAt(HandSide side) const;

    /// From the user's floor into the world.
    Pose InWorld(const Pose& reported) const;
    Pose FromWorld(const Pose& inWorld) const;
    /// Brings eyes and hands to where the headset reports them; it calls this itself.
    void Follow();

    // What comes anew was made for somebody who stands in the middle and looks ahead. So his floor moves
    // below a user who has walked away from there or turned aside.
    void StandAhead();
    /// Also where something stands elsewhere. False: it is in sight of somebody who looks there anyway.
    bool StandBefore(const Vector3& place, const Quaternion& looks);

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void SetEyes(Camera& camera) const;
    Pose Head() const;
    void StandAt(const Vector3& place);

    Pose _floor; // as the headset counts it, from the middle of the user's own
};

} // namespace Engine
