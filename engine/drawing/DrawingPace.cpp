#include "engine/drawing/DrawingPace.h"

#include <algorithm>
#include <cmath>

namespace Engine {

void DrawingPace::Follow(bool isMoving, Clock::time_point now) {
    constexpr int Frames = 8; // a single slow one tells nothing
    constexpr float Slow = 1 / 28.0f, Wanted = 1 / 30.0f, Quick = 1 / 45.0f;
    constexpr float Least = 0.4f, Step = 1.15f;
    if (!isMoving)
        _frames = 0;
    else if (_frames++ == 0)
        _begin = now;
    if (_frames <= Frames)
        return;
    const float seconds = std::chrono::duration<float>(now - _begin).count() / Frames;
    if (seconds > Slow)
        _density *= std::max(std::sqrt(Wanted / seconds), 0.6f);
    else if (seconds < Quick)
        _density *= Step;
    _density = std::clamp(_density, Least, 1.0f);
    _frames = 1;
    _begin = now;
}

} // namespace Engine
