#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// The hollow vessels that enter and leave the heart, as far as the lungs and the pelvis.
Parts MakeGreatVessels();

/// The middle of the aorta where it runs down before the spine.
vec3 AortaAt(float height);

} // namespace Drawing
