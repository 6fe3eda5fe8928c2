#pragma once

#include "engine/xr/HeadsetSource.h"

#include <array>
#include <string>

namespace Engine {

/// A headset for people and tests without one. Both eyes are seen side by side on the screen.
class ScriptedHeadset : public HeadsetSource {
public:
    /// It is put on, and its controllers hang down.
    ScriptedHeadset();

    /// What it reports from the next frame on. Bare hands are held at their wrists, `HandReport::grip`, and
    /// follow from those and the shape; controllers follow from where they aim.
    HeadsetReport report;
    std::array<std::string, 2> shapes{"open", "open"};
    /// By `Vibrate`, since the start.
    std::array<int, 2> vibrations{};

    bool IsThere() override { return true; }
    void Update(HeadsetReport& told) override;
    void Vibrate(HandSide side, float strength, float seconds) override { ++vibrations[std::size_t(side)]; }
};

} // namespace Engine
