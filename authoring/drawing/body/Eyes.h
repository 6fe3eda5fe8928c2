#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// The eyeballs with what lies in them, their muscles, glands and nerves.
Parts MakeEyes(float cell);

} // namespace Drawing
