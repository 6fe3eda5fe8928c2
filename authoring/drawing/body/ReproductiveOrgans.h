#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// Of both sexes.
Parts MakeReproductiveOrgans(float cell);

/// What the male skin covers beyond the trunk.
float MaleGenitalSkin(vec3 p);

} // namespace Drawing
