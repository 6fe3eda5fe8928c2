#pragma once

#include "authoring/drawing/shapes/Distance.h"

namespace Drawing {

/// The cortex in the depth of the left lateral fissure, like a shield over the putamen.
float Insula(vec3 left);

/// What lies on it: folds of the lobes around it.
float BesideInsula(vec3 left);

} // namespace Drawing
