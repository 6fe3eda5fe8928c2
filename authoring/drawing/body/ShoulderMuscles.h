#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// The broad ones of chest and back that move shoulder and arm.
Parts MakeShoulderMuscles();

} // namespace Drawing
