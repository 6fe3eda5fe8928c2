#pragma once

#include "engine/xr/Pose.h"

#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

/// A headset for tests, which OpenXR takes for a real one. Time moves by 1/90 s a frame, and nothing waits.
/// Poses are the device's own: right-handed, looking along -z.
struct SimulatedHeadset {
    enum class Tracking { Lost, Guessed, Seen };
    struct Device {
        Engine::Pose pose;
        Tracking tracking = Tracking::Seen;
    };
    enum Side { Left, Right };

    // What happens to it.
    enum class Use { TakenOff, UnderItsMenu, Worn } use = Use::Worn;
    bool isConnected = true, canShowRoom = true, knowsFloor = true;
    bool isClosedByUser = false; // the program, from the headset's menu
    Device head{{{0, 1.6f, 0}}};
    std::array<Device, 2> controllers{{{{{-0.2f, 1.2f, -0.3f}}}, {{{0.2f, 1.2f, -0.3f}}}}};
    std::string profile = "oculus/touch_controller";
    std::map<std::string, float> inputs; // "right/trigger/value"
    std::array<std::optional<std::array<Engine::Pose, 26>>, 2> fingers;

    // What the program has made of it.
    enum class Shown { Nothing, Alone, OverRoom } shown = Shown::Nothing;
    int vibrations = 0, frames = 0;
    bool takesPicture = false;        // with each frame; costs time
    int width = 0, height = 0;        // of that: both eyes side by side
    std::vector<std::uint8_t> pixels; // red, green, blue and opacity; the bottom row first
};

/// The one in the library that OpenXR loads.
extern "C" SimulatedHeadset TheHeadset;
