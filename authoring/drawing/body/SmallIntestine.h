#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// The loops of jejunum and ileum, in the room that the other organs leave.
Parts MakeSmallIntestine();

} // namespace Drawing
