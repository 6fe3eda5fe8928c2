#pragma once

#include "authoring/drawing/shapes/Distance.h"

#include <cstdint>

namespace Drawing {

uint32_t Scramble(uint32_t value);

/// The same place always gives the same number, 0 to 1.
float Random(int x, int y, int z, uint32_t seed = 0);

/// Soft waves about one unit long, 0 to 1.
float Noise(vec3 p, uint32_t seed = 0);

/// Noise with ever finer noise on it.
float Grain(vec3 p, int layers, uint32_t seed);

/// Furrows that divide a surface into lobes about `size` wide, 0 to 1 deep.
float Furrows(vec3 p, float size);

} // namespace Drawing
