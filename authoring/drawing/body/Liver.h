#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

float LiverSurface(vec3 p);
float GallbladderSurface(vec3 p);

/// With the gallbladder, the bile ducts and the ligament that holds it in front.
Parts MakeLiver(float cell);

} // namespace Drawing
