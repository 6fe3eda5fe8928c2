#pragma once

#include "authoring/drawing/body/Figure.h"
#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// Of both sexes.
Parts MakeReproductiveOrgans(float cell);

/// What the skin covers beyond the trunk.
float GenitalSkin(vec3 p, Sex sex);

} // namespace Drawing
