#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// The dome below heart and lungs, negative below it.
float BelowDiaphragm(vec3 p);

/// How far outside of the muscle's way along the inner side of the ribs, on the level; not below -3.
float BeyondWall(vec3 p);

/// The muscle and the tendon in its middle.
Parts MakeDiaphragm();

} // namespace Drawing
