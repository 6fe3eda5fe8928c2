#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

Parts MakePelvicFloor();

} // namespace Drawing
