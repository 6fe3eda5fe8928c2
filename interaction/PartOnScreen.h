#pragma once

#include "engine/Math.h"

#include <optional>
#include <string>

/// A place where a click meets this part of the model and nothing before it, in pixels from the lower left.
std::optional<Engine::Vector2> PartOnScreen(const std::string& partId);
