#pragma once

#include "authoring/drawing/shapes/Distance.h"

namespace Drawing {

/// The left half of the cerebrum as if its furrows were filled. All formulas of the brain lie in the skull's
/// space.
float Hemisphere(vec3 left);

/// Positive where the temporal lobe hangs lower than the others, so that nothing else belongs to these.
float InTemporalLobe(vec3 left);

/// Narrow at both ends, and most of all at its beak.
float HalfWidthOfCallosum(vec3 p);

/// What lies between and below both halves: the corpus callosum and all that it arches over.
float BelowCallosum(vec3 left);

/// The underside of the occipital lobes, which rest on the tentorium.
float HeightOfTentorium(vec3 left);

/// The ridge between the middle and the hind fossa of the skull, which holds the inner ear.
float PetrousBone(vec3 left);

} // namespace Drawing
