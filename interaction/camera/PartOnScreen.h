#pragma once

#include "engine/Math.h"

#include <optional>
#include <string>

/// Where a part or subpart of the body can be clicked, in pixels from the lower left: neither another one nor
/// a window covers it there. Nothing while none of it is seen.
std::optional<Engine::Vector2> PartOnScreen(const std::string& partId);
