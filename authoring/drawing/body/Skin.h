#pragma once

#include "authoring/drawing/body/Figure.h"
#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// Head and the beginning of the neck, in the skull's space.
float HeadSkin(vec3 p, Sex sex = Sex::Male);

/// Of the whole body, in its space.
float Skin(vec3 p, Sex sex);
/// What lies inside is below the skin of man and woman.
float SkinOfBoth(vec3 p);
/// To where it lies at least this deep in both.
vec3 MovedBelowSkin(vec3 p, float depth);
/// Whether it lies above the neck, in the body's space.
bool IsHead(vec3 p);
bool IsOnBreast(vec3 p);
/// Seen from the side on which the breast lies.
float FromNipple(vec3 p, Sex sex);
inline float RadiusOfAreola(Sex sex) { return sex == Sex::Male ? 1.15f : 1.75f; }

Mesh MakeSkin(float cell, Sex sex = Sex::Male);

/// Head and neck alone, in the skull's space.
float HeadAndNeckSkin(vec3 p);

} // namespace Drawing
