#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

enum class Chamber { RightAtrium, RightVentricle, LeftAtrium, LeftVentricle };

/// From the body's space to the heart's, which begins before the spine and isn't turned.
constexpr vec3 HeartAt(0, 130, -2.2f);

/// So high lies the fat in the middle of a groove between two chambers.
constexpr float GrooveFat = 0.4f;

/// The distance to a chamber's outer surface, in the heart's space.
float ChamberSurface(Chamber chamber, vec3 q);

/// The distance to the room in a ventricle, in the heart's space.
float RoomOfVentricle(Chamber chamber, vec3 q);

/// The distance to both ventricles with the fat between them, in the heart's space.
float OutsideOfVentricles(vec3 q);

/// The distance to the whole heart with the fat in its grooves, in the heart's space.
float OutsideOfFat(vec3 q);

/// The distance to the whole heart, in the body's space.
float HeartSurface(vec3 p);

/// The hollow chambers, the valves between them, and the muscles and chords that hold these.
Parts MakeHeart(float cell);

} // namespace Drawing
