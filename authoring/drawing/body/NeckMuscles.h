#pragma once

#include "authoring/drawing/body/Flesh.h"

namespace Drawing {

/// Of head and neck.
std::vector<Muscle> MusclesOfNeck();

/// How far from the two between which the salivary glands lie: sternocleidomastoid and digastric.
float FromMusclesOfGlands(vec3 p);

} // namespace Drawing
