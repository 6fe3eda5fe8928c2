#pragma once

#include "engine/input/Input.h"
#include "engine/xr/HeadsetSource.h"

#include <deque>
#include <map>

namespace Engine {

/// For those without a headset: the mouse is the right hand, its right button looks around, its middle one
/// grips, and the wheel pushes the sticks: the left one's y, with Shift its x, with Control the right one's
/// x, with Alt its y.
class MouseHand : public HeadsetSource {
public:
    bool IsThere() override { return true; }
    void Update(HeadsetReport& report) override;

private:
    void TakeOver(const Pose& head);
    bool Take(const InputEvent& event, HeadsetReport& report);
    void PushSticks(HeadsetReport& report);
    void Aim(HeadsetReport& report) const;

    std::deque<InputEvent> _waiting; // since a hand tells one change of a button in a frame
    std::map<MouseButton, bool> _isDown;
    bool _isOnScreen = false; // the press belongs to what lies on the screen, where no hand reaches
    Vector2 _pointer{0};
    Vector3 _eyes{0};
    Vector2 _looked{0}; // yaw and pitch, in degrees
    struct {
        HandSide side = HandSide::Left;
        Vector2 to{0};
        double until = 0;
    } _push;
};

} // namespace Engine
