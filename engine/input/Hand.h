#pragma once

#include "engine/Record.h"

#include <array>

namespace Engine {

enum class HandSide { Right, Left };
ENUMERATION(HandSide, Right, Left)
constexpr std::array HandSides = {HandSide::Right, HandSide::Left};

/// A bare hand has the first two: it pinches, and makes a fist.
enum class HandButton { Trigger, Grip, Primary, Secondary, Menu, Stick };
ENUMERATION(HandButton, Trigger, Grip, Primary, Secondary, Menu, Stick)

} // namespace Engine
