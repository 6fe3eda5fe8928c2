#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/xr/HeadsetReport.h"

namespace Engine {

class Camera;
class TrackedHand;

/// The user in the world. Its object is where they stand at first: move it, and they are elsewhere. The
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
    Pose Head() const;
    /// Brings eyes and hands to where the headset reports them; it calls this itself.
    void Follow();

    /// Along the floor, also for somebody who looks at his feet.
    Quaternion Looks() const;
    /// Windows stand beside what is ahead, so that whoever reads one hasn't turned away from there.
    bool HasTurnedFrom(const Quaternion& ahead) const;
    bool HasWalkedFrom(const Vector3& place) const;

    // What comes anew was made for somebody who stands there and looks ahead. So the floor moves below a user
    // who has walked away or turned round, also when they put the headset on.
    void StandAhead();
    /// Also where something stands elsewhere. False: they have it in sight when they look that way.
    bool StandBefore(const Vector3& place, const Quaternion& looks);

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void SetEyes(Camera& camera) const;
    void StandAt(const Vector3& place);

    Pose _floor; // as the headset counts it, from the object
};

} // namespace Engine
