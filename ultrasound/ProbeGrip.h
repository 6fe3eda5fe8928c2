#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/input/Hand.h"
#include "engine/xr/TrackedHand.h"
#include "ultrasound/UltraProbeController.h"

#include <optional>

namespace Brantor::Ultrasound {

/// Lets a user with a headset take the probe into a closed hand, like a real one: its face looks where the
/// hand points. Skin stops it, however far the hand goes on. Let go beside the body, it returns to where it
/// last rested.
class ProbeGrip : public Engine::Component {
public:
    RECORD(ProbeGrip, _beforeHand, _halfWidth)

    bool IsHeld() const { return _side.has_value(); }

protected:
    void OnStarted() override;
    void OnDisabled() override;
    void OnLateUpdate(float seconds) override;

private:
    void Take(Engine::HandSide side);
    void Release(Engine::HandSide side);
    void SetHolder(std::optional<Engine::HandSide> side);
    bool IsWithinReach(const Engine::TrackedHand& hand) const;
    void Rest();
    void RestHere();

    float _beforeHand = 0.11f; // where its face is, in metres
    float _halfWidth = 0.03f;  // of that face
    Engine::Handle<UltraProbeController> _probe;
    std::optional<Engine::HandSide> _side; // that holds it
    bool _isOnSkin = true;
    Engine::Pose _rest; // the last one on the skin, in the body's space
};

} // namespace Brantor::Ultrasound
