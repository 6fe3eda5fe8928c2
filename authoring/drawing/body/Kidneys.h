#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// Of both sides, with the glands on top.
float KidneySurface(vec3 p);

/// Where the urine leaves the bladder.
constexpr vec3 BladderNeck(0, 88.0f, 1.6f);

/// Half full: its blunt tip looks to the front, its broad base down and back.
float BladderSurface(vec3 p);

/// Branches of the renal artery, or of the vein before it: around the pelvis, between the pyramids and over
/// their bases.
std::vector<Curve> VesselsInKidney(Tissue tissue, bool isRight);

/// Kidneys with their inner parts, adrenal glands, ureters and bladder.
Parts MakeKidneys(float cell);

} // namespace Drawing
