#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// Bones, vessels and organs from the head to the wrists, without nerves and skin.
Parts MakeBody(float cell);

} // namespace Drawing
