#pragma once

#include "engine/Math.h"
#include "engine/Record.h"

#include <optional>
#include <string>
#include <vector>

/// How well a user sees the model beside the windows that are open, for tests and scripts.
struct ModelInSight {
    float onScreen = 0;     // the share of it that lies within the screen
    float free = 0;         // that which no window covers either
    float size = 0;         // 1: in its present form, nothing larger fits between screen and windows
    float metre = 0;        // of the body, in pixels
    Engine::Vector3 eye{0}; // where the camera stands, which all screens in a room have in common
    RECORD(ModelInSight, onScreen, free, size, metre, eye)

    /// Of all that is shown and not faded, or of these parts. The name of a regional view or an action means
    /// only what that is about, since parts may go on beyond its picture. Nothing while none of it is there.
    static std::optional<ModelInSight> Measure(const std::vector<std::string>& partsOrView = {});
};
