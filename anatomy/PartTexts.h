#pragma once

#include "engine/Handle.h"
#include "engine/Routine.h"

namespace Brantor::Anatomy {

/// Names and definitions of the body's parts, in the languages that the user chooses while it exists.
class PartTexts : public Engine::Tracked {
public:
    /// English and Latin, which stand in for others. Those come when they can.
    Engine::Routine Load();
};

} // namespace Brantor::Anatomy
