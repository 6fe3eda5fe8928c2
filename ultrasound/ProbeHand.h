#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/SceneObject.h"
#include "interaction/pointer/ModelPointer.h"
#include "ultrasound/Skin.h"
#include "ultrasound/UltraProbeController.h"

#include <array>
#include <optional>

namespace Brantor::Ultrasound {

/// Holds the probe for whoever has a pointer. Dragging slides it over the skin, upright on it; the wheel or
/// two turning fingers turn it about itself; the wheel with Shift, or two fingers that move up and down
/// together, tilt it; the cursor keys move it in small steps.
class ProbeHand : public Engine::Component {
public:
    RECORD(ProbeHand, _halfWidth)

    void LieOn(Engine::Transform& body) { _body = body; }
    /// Sets it on the skin where it is: that may have changed under it. It ends nowhere when somebody moves
    /// it.
    void Settle(Engine::Action<> onEnd = {});
    /// How it would stand upright on the skin of another place, turned about itself as it is now.
    Engine::Quaternion UprightAt(const Engine::Vector3& place);

    // For whoever slides it: a mouse, a finger or a hand.
    void Press(const ModelPointer& pointer);
    void Move(const ModelPointer& pointer) { _pointer = pointer.Ray(); }
    void Release();
    /// The user moves it, and not only the skin under it.
    bool IsInUse() const { return _isDragging || (_isMoving && !_probe->IsSettling); }

protected:
    void OnStarted() override;
    void OnUpdate(float seconds) override;
    void OnLateUpdate(float seconds) override;

private:
    /// How it is held at a place, in degrees.
    struct Grip {
        float turn = 0, tilt = 0;
    };
    struct Fingers {
        std::array<float, 2> heights{}; // where they came down
        float angle = 0, tilt = 0;      // so far
        float up = 1;                   // or -1: which tilt took the handle up on the screen then
    };

    /// Goes on from where others have put the probe.
    void TakeHold();
    void TakeHoldUpright();
    void FollowHands(float seconds);
    void FollowPointer();
    bool HasFingerMoved(const Engine::Ray& ray) const;
    void AimAt(const Engine::Ray& ray);
    void FollowFingers();
    void FollowWheel();
    void FollowKeys(float seconds);
    bool IsOnProbe(const ModelPointer& pointer) const;
    std::optional<SkinContact> SkinAt(const Engine::Ray& ray);
    void Step(const Engine::Vector3& direction);
    void Approach(float seconds);
    void SlideTowardsAim(float share);

    // Directions from the body's middle.
    Engine::Vector3 Front() const { return _body->Rotation() * Engine::Vector3(0, 0, 1); }
    Engine::Vector3 Feet() const { return _body->Rotation() * Engine::Vector3(0, -1, 0); }
    Engine::Quaternion Upright(const Engine::Vector3& outward) const;
    Engine::Quaternion HeldAt(const Engine::Vector3& outward, const Grip& grip) const;

    float _halfWidth = 0.03f; // of the probe's face
    Engine::Handle<Engine::Transform> _body;
    Engine::Handle<UltraProbeController> _probe;

    SkinContact _at, _aim; // where it is, and where the user wants it
    Grip _grip, _wanted;
    bool _isHeld = false; // the probe stands as these say
    bool _isMoving = false;
    Engine::Action<> _onSettled;

    bool _isDragging = false;
    std::optional<Engine::Ray> _pointer;    // that has moved since the last frame
    std::optional<Engine::Ray> _touched;    // by a finger that hasn't moved since
    Engine::Quaternion _beside{1, 0, 0, 0}; // from its direction to that of the place that it drags
    std::optional<Engine::Ray> _lastOnSkin;
    std::optional<Fingers> _fingers;
    float _keySeconds = 0;
};

} // namespace Brantor::Ultrasound
