#pragma once

#include "engine/Component.h"
#include "engine/Event.h"
#include "engine/Record.h"
#include "engine/xr/HeadsetReport.h"

#include <array>
#include <optional>
#include <vector>

/// Tells where the thumbs of bare fists point: so users without controllers move, scale and turn the model.
class GesturesController : public Engine::Component {
public:
    enum class GestureDirection { DOWN, LEFT, RIGHT, UP };
    /// A fist whose thumb points there, as seen by the user.
    struct HandPose {
        Engine::Vector3 thumb{0};
        RECORD(HandPose, thumb)
    };
    RECORD(GesturesController, _leftHandPoses, _rightHandPoses)

    // In each frame as long as it is shown.
    Engine::Event<> RightHandDownAction, RightHandLeftAction, RightHandRightAction, RightHandUpAction;
    Engine::Event<> LeftHandDownAction, LeftHandLeftAction, LeftHandRightAction, LeftHandUpAction;
    // Once, when it ends.
    Engine::Event<> RightHandNoAction, LeftHandNoAction;

    std::optional<GestureDirection> Shown(Engine::HandSide side) const { return _shown[std::size_t(side)]; }

protected:
    void OnUpdate(float seconds) override;

private:
    std::optional<GestureDirection> Recognize(Engine::HandSide side) const;

    std::vector<HandPose> _leftHandPoses, _rightHandPoses; // in the order of `GestureDirection`
    std::array<std::optional<GestureDirection>, 2> _shown;
};
