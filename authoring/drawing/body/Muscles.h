#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// The main muscles of trunk and limbs.
Parts MakeMuscles(float cell);

/// The dome below heart and lungs, negative below it.
float BelowDiaphragm(vec3 p);

} // namespace Drawing
