#pragma once

#include "authoring/drawing/shapes/Distance.h"

namespace Drawing {

/// What the muscles of the face lie on, in the skull's space.

/// Jaws and teeth with closed gaps between them.
float MouthBed(vec3 p);
/// Bones, eyes, nose, and the fat of the cheeks.
float FaceBed(vec3 p);

} // namespace Drawing
