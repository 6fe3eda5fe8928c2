#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// What the gallbladder's neighbours feel.
float GallbladderSurface(vec3 p);

/// With the gallbladder, the bile ducts and the ligament that holds it in front.
Parts MakeLiver(float cell);

} // namespace Drawing
