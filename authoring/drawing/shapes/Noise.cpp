#include "authoring/drawing/shapes/Noise.h"

namespace Drawing {

uint32_t Scramble(uint32_t value) {
    value = (value ^ value >> 16) * 0x7feb352du;
    value = (value ^ value >> 15) * 0x846ca68bu;
    return value ^ value >> 16;
}

float Random(int x, int y, int z, uint32_t seed) {
    const uint32_t mixed = Scramble(x * 73856093u ^ Scramble(y * 19349663u ^ Scramble(z * 83492791u ^ seed)));
    return (mixed >> 8) * (1.0f / 16777216.0f);
}

float Noise(vec3 p, uint32_t seed) {
    const vec3 corner = glm::floor(p), part = p - corner;
    const vec3 f = part * part * part * (part * (part * 6.0f - 15.0f) + 10.0f);
    const int x = int(corner.x), y = int(corner.y), z = int(corner.z);
    const auto row = [&](int j, int k) {
        return mix(Random(x, y + j, z + k, seed), Random(x + 1, y + j, z + k, seed), f.x);
    };
    return mix(mix(row(0, 0), row(1, 0), f.y), mix(row(0, 1), row(1, 1), f.y), f.z);
}

float Grain(vec3 p, int layers, uint32_t seed) {
    float sum = 0, strength = 0.5f, total = 0;
    for (int layer = 0; layer < layers; ++layer) {
        sum += strength * Noise(p, seed + layer);
        total += strength;
        strength *= 0.5f;
        p = p * 2.03f + vec3(17.1f, 3.7f, 9.2f);
    }
    return sum / total;
}

float Furrows(vec3 p, float size) {
    const float one = Noise(p / size, 31) - 0.5f, other = Noise(p / size + 7.3f, 32) - 0.5f;
    return std::exp(-120 * min(one * one, other * other));
}

} // namespace Drawing
