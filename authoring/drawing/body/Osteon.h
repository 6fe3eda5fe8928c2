#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// The building block of compact bone, some hundred times as large as in the body, around its own middle.
Parts MakeOsteon();

} // namespace Drawing
