#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// What the neighbours of the large intestine feel.
float ColonSurface(vec3 p);

/// Where the small intestine opens into it.
constexpr vec3 IleumMouth(-6.5f, 100.6f, 4.7f);

/// The large intestine from the caecum to the anus.
Parts MakeColon();

} // namespace Drawing
