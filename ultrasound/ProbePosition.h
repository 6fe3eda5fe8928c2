#pragma once

#include "engine/Math.h"
#include "engine/Record.h"

#include <string>

namespace Brantor::Ultrasound {

/// A place for the probe that the user has saved.
struct ProbePosition {
    std::string PosID; // only ever compared
    std::string Name;
    Engine::Vector3 Position{0}; // in the world
    RECORD(ProbePosition, PosID, Name, Position)
};

} // namespace Brantor::Ultrasound
