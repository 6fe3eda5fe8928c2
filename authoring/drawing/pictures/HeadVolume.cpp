#include "authoring/drawing/pictures/HeadVolume.h"

#include "authoring/drawing/body/Skin.h"
#include "authoring/drawing/body/Skull.h"
#include "authoring/drawing/body/Teeth.h"
#include "authoring/drawing/pictures/HeadScan.h"
#include "authoring/drawing/shapes/Noise.h"
#include "authoring/drawing/shapes/Parallel.h"
#include "engine/Gzip.h"

#include <fmt/format.h>

namespace Drawing {

namespace {

// As scanners store it: x to the patient's left, y from the front to the back, z up.
constexpr int Width = 88, Depth = 104, Height = 104;
constexpr vec3 Lowest(-9.2f, -13.6f, -11.2f), Highest(9.2f, 8.9f, 12.0f);

constexpr float Air = -1000, Enamel = 2100, DenseBone = 1250, Flesh = 55, Fat = -85;

float BrainDensity(vec3 p) {
    const float grey = ScannedHead(p);
    return grey < 0.25f ? 9 : grey < 0.6f ? 40 : 29;
}

bool IsAirway(vec3 p, vec3 left) {
    const bool isNose = Ellipsoid(p - vec3(0, -5.6f, 6.0f), {1.0f, 1.6f, 3.6f}) < 0 && left.x > 0.12f;
    const bool isThroat = Rod(p, {0, -5.6f, 2.4f}, {0, -13.5f, 1.2f}, 0.75f) < 0;
    return isNose || isThroat || Ellipsoid(left - vec3(2.5f, -5.9f, 5.0f), {0.9f, 1.1f, 1.0f}) < 0;
}

float FleshDensity(vec3 p, vec3 left, float skin) {
    static const Curve carotid{{{2.7f, -24, -1.2f, 0.42f},
                                {2.9f, -12.3f, -0.2f, 0.42f},
                                {3.2f, -9.3f, -0.3f, 0.42f},
                                {2.9f, -6.7f, -1.0f, 0.42f}}};
    if (IsAirway(p, left))
        return Air;
    if (Ball(left - vec3(3.15f, -3.0f, 6.3f), 1.22f) < 0)
        return 12; // the eye
    if (Ball(left - vec3(3.1f, -3.0f, 5.0f), 2.1f) < 0)
        return Fat;
    if (Around(left, carotid, 16) < 0)
        return 330;                                          // with contrast medium
    if (p.y < -6.5f && length(vec2(p.x, p.z + 2.2f)) < 1.5f) // vertebrae and discs
        return std::fmod(p.y + 40, 1.82f) < 0.35f ? 90 : 420;
    if (skin > -0.35f)
        return -40;
    return Grain(p * 0.8f, 3, 14) > 0.525f ? Fat : Flesh;
}

/// In Hounsfield units.
float Density(vec3 p) {
    const vec3 left = OnLeft(p);
    const float skin = HeadAndNeckSkin(p);
    if (skin > 0)
        return Air;
    if (min(Teeth(p, TeethRow::Upper), Teeth(p, TeethRow::Lower)) < 0)
        return Enamel;
    if (IsInBraincase(p))
        return BrainDensity(p);
    const float bone = min(Skull(p), Jaw(p));
    if (bone < 0)
        return bone < -0.18f ? 420 + 500 * Noise(p * 3.0f, 8) : DenseBone;
    return FleshDensity(p, left, skin);
}

/// A scanner sees the mean of what lies in a cell.
float MeanDensity(vec3 corner, vec3 cell) {
    constexpr int Samples = 3;
    float sum = 0;
    for (int i = 0; i < Samples * Samples * Samples; ++i) {
        const vec3 part(i % Samples, i / Samples % Samples, i / Samples / Samples);
        sum += Density(corner + (part + 0.5f) / float(Samples) * cell);
    }
    return sum / (Samples * Samples * Samples);
}

std::vector<float> Scan() {
    const vec3 cell = (Highest - Lowest) / vec3(Width, Height, Depth);
    std::vector<float> densities(Width * Depth * Height);
    Parallel(Height, [&](int z) {
        for (int y = 0; y < Depth; ++y) {
            for (int x = 0; x < Width; ++x)
                densities[(z * Depth + y) * Width + x] =
                    MeanDensity(Lowest + vec3(x, z, Depth - 1 - y) * cell, cell);
        }
    });
    return densities;
}

/// Along one axis, on which `count` values lie `step` apart.
std::vector<float> Blurred(const std::vector<float>& values, int step, int count) {
    std::vector<float> result = values;
    for (int i = 0; i < int(values.size()); ++i) {
        const int place = i / step % count;
        const float before = values[place > 0 ? i - step : i],
                    after = values[place + 1 < count ? i + step : i];
        result[i] = (before + 2 * values[i] + after) / 4;
    }
    return result;
}

} // namespace

std::string MakeHeadVolume() {
    std::vector<float> densities = Blurred(Scan(), 1, Width);
    densities = Blurred(Blurred(densities, Width, Depth), Width * Depth, Height);

    const vec3 millimetres = (Highest - Lowest) * 10.0f;
    std::string text = fmt::format("\xEF\xBB\xBF{{\"dimX\":{},\"dimY\":{},\"dimZ\":{},\"scaleX\":{:.1f},"
                                   "\"scaleY\":{:.1f},\"scaleZ\":{:.1f},\"DatasetName\":\"Head\","
                                   "\"scale\":{{\"x\":1.0,\"y\":1.0,\"z\":1.0}},\"Data\":[",
                                   Width, Depth, Height, millimetres.x, millimetres.z, millimetres.y);
    for (const float density : densities) // steps of 8 can't be seen, and make the file small
        text += std::to_string(std::lround(density / 8) * 8) + ',';
    text.back() = ']';
    return Engine::Gzipped(text + '}');
}

} // namespace Drawing
