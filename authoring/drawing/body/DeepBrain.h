#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// All chambers of the brain. In the skull's space, like all shapes of the brain.
float Ventricles(vec3 p);

/// What lies within the cerebrum: white matter, nuclei, commissures and chambers, with the glands below and
/// behind.
Parts MakeDeepBrain(float cell);

} // namespace Drawing
