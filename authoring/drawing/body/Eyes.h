#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// The eyeballs with what lies in them, their muscles, glands and nerves.
Parts MakeEyes(float cell);

/// What one sees of both eyes between the lids when the skin stands alone. It hides in the eyeballs.
Part MakePaintedEyes();

} // namespace Drawing
