#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// The muscles of expression and the large ones that close the jaw.
Parts MakeFaceMuscles();

} // namespace Drawing
