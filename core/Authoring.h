#pragma once

#include "engine/Handle.h"

namespace Brantor {

/// What the program offers to the authors of its content. One for the whole run.
struct Authoring : Engine::Tracked {
    bool hasPhotoBooth = false; // exports what the anatomy module shows as a view
};

} // namespace Brantor
