#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// The dome below heart and lungs, negative below it.
float BelowDiaphragm(vec3 p);

/// How far outside of the muscle's way along the inner side of the ribs, on the level; not below -3.
/// It passes over several ribs as over one, but towards its end (1) it keeps to its own one.
float BeyondWall(vec3 p, float toEnd = 0);

/// The muscle and the tendon in its middle.
Parts MakeDiaphragm();

} // namespace Drawing
