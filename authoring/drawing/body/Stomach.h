#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// What their neighbours feel.
float OesophagusSurface(vec3 p);
float StomachSurface(vec3 p);
float DuodenumSurface(vec3 p);

/// Where the loops of the small intestine begin.
constexpr vec3 EndOfDuodenum(3.6f, 109.6f, 3.4f);
constexpr float EndRadiusOfDuodenum = 1.1f;
vec3 DirectionOfDuodenum(); // there

/// Oesophagus, stomach and duodenum.
Parts MakeStomach(float cell);

} // namespace Drawing
