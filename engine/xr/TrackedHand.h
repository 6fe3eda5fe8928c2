#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/picking/Picking.h"
#include "engine/picking/Ray.h"
#include "engine/xr/HeadsetReport.h"

#include <optional>

namespace Engine {

class HeadsetRig;

/// Holds its object where the user's hand points from, with the z axis along the ray. A hand may have several
/// of them, one for each kind and use; `HandSwitch` keeps those active that fit.
class TrackedHand : public Component {
public:
    RECORD(TrackedHand, _side, _kind, _reach)

    HandSide Side() const { return _side; }
    HandKind Kind() const { return _kind; }
    const HandReport& Report() const;
    /// The hand is seen now, and as that kind.
    bool IsTracked() const;
    /// The trigger is pulled, or the grip.
    static bool IsClosed(HandSide side);

    /// In the world; its direction has the length 1.
    Engine::Ray Ray() const;
    /// What a tool touches there: before the controller, or between the thumb and the index finger.
    Vector3 Tip() const;
    /// The nearest model that it meets, unless a window lies before that; a faded one if there is no other.
    const std::optional<PickHit>& ModelHit() const;
    /// The front-most element that it meets, unless a model lies before that.
    Handle<SceneObject> InterfaceHit() const;
    /// How far it leads to either of them; nothing where it hits neither.
    std::optional<float> HitDistance() const;

    void Follow(const HeadsetRig& rig);

private:
    void FindHits() const;

    HandSide _side = HandSide::Right;
    HandKind _kind = HandKind::Controller;
    float _reach = 100;                 // in metres
    mutable std::uint64_t _foundIn = 0; // the frame
    mutable std::optional<PickHit> _modelHit;
    mutable Handle<SceneObject> _interfaceHit;
    mutable std::optional<float> _hitDistance;
};

} // namespace Engine
