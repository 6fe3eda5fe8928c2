#include "authoring/drawing/body/Nerves.h"

#include "authoring/drawing/body/BodyNerves.h"
#include "authoring/drawing/body/Skull.h"
#include "authoring/drawing/body/Spine.h"
#include "authoring/drawing/shapes/Noise.h"

namespace Drawing {

namespace {

constexpr int Waves = 28;

/// Waves of nearly one length from all sides, which together make a labyrinth.
std::array<vec4, Waves> FurrowWaves() {
    std::array<vec4, Waves> waves;
    for (int i = 0; i < Waves; ++i) {
        const float z = Random(i, 1, 0) * 2 - 1, angle = Random(i, 2, 0) * 2 * Pi, r = std::sqrt(1 - z * z);
        const float frequency = 2 * Pi / 2.25f * (0.9f + 0.2f * Random(i, 3, 0));
        const vec3 direction(r * std::cos(angle), z, r * std::sin(angle));
        waves[i] = vec4(direction * frequency, Random(i, 4, 0) * 2 * Pi);
    }
    return waves;
}

float Cerebellum(vec3 p) {
    const vec3 q = p - vec3(0, -4.6f, -5.2f);
    return Ellipsoid(q, {4.9f, 2.3f, 3.1f}) + 0.09f * std::sin((q.y + 0.35f * q.z) * 9.0f);
}

float BrainStem(vec3 p) {
    const float stem = Rod(p, {0, -3.2f, -0.8f}, {0, -6.0f, -1.4f}, 1.5f, 1.15f);
    return Join(stem, Ellipsoid(p - vec3(0, -4.4f, -0.4f), {1.6f, 1.3f, 1.2f}), 0.5f);
}

/// Behind the vertebrae's bodies, down to the second one of the loin.
Curve SpinalCord() {
    Curve cord;
    for (int i = 0; i < 21; ++i) {
        const float behind = i < NeckVertebrae ? 1.9f : i < NeckVertebrae + ChestVertebrae ? 2.4f : 2.9f;
        const vec3 at = SpineAt(VertebraHeights()[i]) - vec3(0, 0, behind);
        cord.points.push_back(vec4(at, i < 8 ? 0.55f : 0.45f));
    }
    return cord;
}

} // namespace

float FromFurrow(vec3 p) {
    static const auto waves = FurrowWaves();
    const vec3 at = OnLeft(p) + vec3(p.x > 0 ? 31.0f : 7.0f, 0, 0); // the halves aren't mirror images
    float sum = 0;
    for (const vec4& wave : waves)
        sum += std::cos(dot(vec3(wave), at) + wave.w);
    return std::abs(sum) / std::sqrt(Waves / 2.0f) / 2.4f;
}

float Brain(vec3 p) {
    float brain = Overlap(Braincase(p) + 1.05f, -(p.y + 3.4f + 0.04f * p.z), 1.4f);
    if (brain > -2.2f && brain < 1.0f) {
        const float furrow = FromFurrow(p), squared = furrow * furrow;
        brain += 0.42f * std::exp(-squared * 70.0f) + 0.16f * std::exp(-squared * 9.0f);
    }
    const float betweenHalves = std::abs(p.x) - 0.10f;
    brain = Carve(brain, betweenHalves, 0.35f);
    return min(min(brain, Cerebellum(p)), BrainStem(p)) * 0.7f;
}

Parts MakeNerves(float cell) {
    const auto brain = [](vec3 p) { return Brain(p - HeadAt); };
    const Bounds bounds{HeadAt - vec3(8, 7.5f, 10.5f), HeadAt + vec3(8, 8, 9)};
    const Curve cord = SpinalCord();
    Parts parts = {{Polygonise(brain, bounds, cell, 2.0f), Tissue::Brain, "07130010"},
                   {Tube(cord, 200), Tissue::Nerve, "07330010"}};
    Append(parts, MakeBodyNerves());
    return parts;
}

} // namespace Drawing
