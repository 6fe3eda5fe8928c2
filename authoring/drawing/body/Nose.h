#pragma once

#include "authoring/drawing/shapes/Distance.h"

namespace Drawing {

/// The nose before the bones, without its skin and with closed nostrils. In the skull's space.
float SolidNose(vec3 p);

/// What carries it: the septum's front, the roof beside it, and a bow around each nostril, with the tissue
/// that fills the gaps between them.
float NoseCartilages(vec3 p);

} // namespace Drawing
