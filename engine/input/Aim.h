#pragma once

#include "engine/picking/Ray.h"

#include <variant>

namespace Engine {

/// What a pointer points at: a pixel of the screen, counted from the lower left, or whatever lies along a ray
/// through the world, as for a hand.
using Aim = std::variant<Vector2, Ray>;

} // namespace Engine
