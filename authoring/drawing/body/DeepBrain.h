#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// All chambers of the brain. In the skull's space, like all shapes of the brain.
float Ventricles(vec3 p);

/// The grey matter deep in the left half of the cerebrum.
float DeepNuclei(vec3 left);

/// What lies within the cerebrum: white matter, nuclei, commissures and chambers, with the glands below and
/// behind.
Parts MakeDeepBrain(float cell);

} // namespace Drawing
