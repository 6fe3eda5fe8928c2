#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// Of both sides, with the glands on top.
float KidneySurface(vec3 p);

/// Where the urine leaves the bladder.
constexpr vec3 BladderNeck(0, 88.0f, 2.2f);

/// Kidneys with their inner parts, adrenal glands, ureters and bladder.
Parts MakeKidneys(float cell);

} // namespace Drawing
