#pragma once

#include <chrono>

namespace Engine {

/// How many pixels the device can draw at 30 frames a second while something moves.
class DrawingPace {
public:
    using Clock = std::chrono::steady_clock;

    /// At each frame, whether it shows something new.
    void Follow(bool isMoving, Clock::time_point now = Clock::now());
    /// Of the screen's pixels, along each side.
    float Density() const { return _density; }

private:
    float _density = 1;
    int _frames = 0; // of one movement, since the last decision
    Clock::time_point _begin;
};

} // namespace Engine
