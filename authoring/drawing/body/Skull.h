#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// The skull's formulas have their origin in the middle of the braincase.
float Braincase(vec3 p);
float Skull(vec3 p);
float Jaw(vec3 p);

enum class TeethRow { Upper, Lower };
float Teeth(vec3 p, TeethRow row);

constexpr int TeethOfOneSide = 8;
/// A tooth of the left side, counted from the front.
float Tooth(vec3 p, int index, TeethRow row);
vec3 MiddleOfTooth(int index, TeethRow row);

} // namespace Drawing
