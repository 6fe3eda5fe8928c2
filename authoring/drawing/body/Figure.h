#pragma once

#include "authoring/drawing/shapes/Distance.h"

namespace Drawing {

enum class Sex { Male, Female };

/// The skin below the head, in the body's space.
float Figure(vec3 p, Sex sex);
float FigureWithoutArms(vec3 p, Sex sex);

} // namespace Drawing
