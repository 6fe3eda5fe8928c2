#pragma once

#include "engine/Transform.h"
#include "engine/xr/Pose.h"

#include <optional>

/// Dialogues, the loading screen and the keyboard move along with the user's head. Who presses by looking
/// would never reach them, so for him they stay where they have opened, until he has turned away from them.
class WindowsBeforeEyes {
public:
    /// Once a frame, as long as he does.
    void Stay(const Engine::Transform& eyes, float seconds);
    void MoveAlong();

private:
    std::optional<Engine::Pose> _view; // of the eyes, before which they stand
    Engine::Pose _eyes;                // in the last frame
    bool _isTurning = false;           // they come along until the head rests
};
