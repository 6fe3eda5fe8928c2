#pragma once

#include "authoring/drawing/body/Part.h"

#include <span>

namespace Drawing {

/// What is drawn together, by the name under which it can be drawn alone.
struct Region {
    std::string_view name;
    Parts (*make)(float cell);
};

/// Skeleton, heart, vessels and airway.
std::span<const Region> FirmRegions();

/// All of them.
Parts MakeBody(float cell);

} // namespace Drawing
