#include "authoring/drawing/body/Sacrum.h"

#include "authoring/drawing/body/HipBone.h"
#include "authoring/drawing/body/Spine.h"
#include "authoring/drawing/body/Vertebra.h"
#include "authoring/drawing/shapes/Curve.h"
#include "authoring/drawing/shapes/Sampled.h"
#include "authoring/drawing/shapes/Sheet.h"

#include <array>

namespace Drawing {

namespace {

constexpr vec3 Base(0, 99.45f, -1.95f); // the middle of the face that carries the spine
constexpr float Tilt = 30;              // of that face, to the front

constexpr int Openings = 4;                 // of each side, for the nerves
constexpr vec3 BeforeOpenings[Openings] = { // on the hollow front
    {1.80f, 97.0f, -3.6f},
    {1.62f, 94.9f, -5.3f},
    {1.42f, 92.9f, -6.6f},
    {1.20f, 91.1f, -7.3f}};

/// Bodies in the middle and the masses at the sides, from the wings to the tip.
float BodiesAndWings(vec3 p) {
    static const Sheet plate = [] {
        constexpr struct {
            float height, front, width, body, side, slope;
        } levels[] = {{98.6f, -3.5f, 5.5f, 1.20f, 0.80f, 1.1f}, {96.9f, -4.9f, 5.0f, 1.10f, 1.10f, 0.5f},
                      {94.8f, -6.5f, 4.0f, 0.90f, 0.92f, 0.2f}, {92.7f, -7.7f, 3.0f, 0.72f, 0.62f, 0.1f},
                      {90.7f, -8.1f, 2.2f, 0.58f, 0.42f, 0.1f}, {89.0f, -7.8f, 0.9f, 0.42f, 0.34f, 0.1f}};
        std::vector<Curve> lines;
        for (const auto& [y, z, width, body, side, slope] : levels) {
            const float between = min(body, side) * 0.85f;
            lines.push_back({{{-width, y - slope, z - 1.1f, side},
                              {-width * 0.68f, y - 0.4f * slope, z - 0.5f, side},
                              {-width * 0.36f, y, z - 0.1f, between},
                              {0, y, z, body},
                              {width * 0.36f, y, z - 0.1f, between},
                              {width * 0.68f, y - 0.4f * slope, z - 0.5f, side},
                              {width, y - slope, z - 1.1f, side}}});
        }
        return Sheet(lines, 20, 24);
    }();
    float bone = plate.Distance(p);
    const vec3 onBase = TurnX(p - Base, -Tilt);       // the promontory is its front edge
    const float depth = clamp(-onBase.y, 0.0f, 2.6f); // it slopes back from there
    const vec2 inBody(onBase.x / 2.55f, (onBase.z + 0.72f * depth) / 1.80f);
    const float around = (length(inBody) - 1 + 0.08f * depth) * 1.6f;
    return Join(bone, Plate(around, std::abs(onBase.y + 1.3f) - 1.3f, 0.14f), 0.9f);
}

/// The ends of the lines in which the bodies have grown together, between the openings.
const std::array<vec3, Openings>& Seams() {
    static const auto seams = [] {
        std::array<vec3, Openings> ends;
        for (int i = 0; i < Openings; ++i)
            ends[std::size_t(i)] =
                Onto(BodiesAndWings, BeforeOpenings[i] * vec3(0.55f, 1, 1) + vec3(0, 0, 0.5f), 0);
        return ends;
    }();
    return seams;
}

/// What is left of the spinous, joint and transverse processes.
float Crests(vec3 p) {
    static const Curve middle{{{0, 99.4f, -6.6f, 0.34f},
                               {0, 98.0f, -7.5f, 0.48f},
                               {0, 96.9f, -7.9f, 0.34f},
                               {0, 95.7f, -8.8f, 0.46f},
                               {0, 94.6f, -8.9f, 0.32f},
                               {0, 93.6f, -9.4f, 0.40f},
                               {0, 92.7f, -9.3f, 0.26f}}};
    static const Curve beside{{{1.55f, 98.0f, -6.3f, 0.28f},
                               {1.45f, 95.8f, -7.6f, 0.26f},
                               {1.20f, 93.6f, -8.7f, 0.24f},
                               {0.85f, 91.4f, -9.0f, 0.24f},
                               {0.70f, 89.8f, -8.7f, 0.22f}}};
    static const Curve outer{{{3.6f, 98.0f, -5.8f, 0.50f},
                              {3.3f, 96.2f, -7.0f, 0.42f},
                              {2.9f, 94.2f, -8.0f, 0.36f},
                              {2.2f, 92.2f, -8.6f, 0.30f},
                              {1.6f, 90.6f, -8.6f, 0.24f}}};
    const vec3 left = OnLeft(p);
    return Join(Around(p, middle, 18), min(Around(left, beside, 12), Around(left, outer, 12)), 0.2f);
}

/// For the last nerves; open behind, near the tip.
const Curve Canal{{{0, 101.6f, -3.7f, 1.05f},
                   {0, 99.8f, -4.9f, 0.95f},
                   {0, 97.4f, -6.2f, 0.72f},
                   {0, 94.9f, -7.7f, 0.52f},
                   {0, 92.4f, -8.75f, 0.42f},
                   {0, 90.2f, -9.3f, 0.40f}}};

/// The joints with the lowest vertebra.
float UpperProcesses(vec3 left) {
    static const FacetJoint joint = LowestFacetJoint();
    const float process = Rod(left, {2.2f, 98.6f, -5.0f}, joint.middle - joint.facing * 0.35f, 0.85f, 0.58f);
    return Overlap(process, dot(left - joint.middle, joint.facing) + 0.02f, 0.08f);
}

} // namespace

float Sacrum(vec3 p) {
    static const Sampled hip(HipBone, {{2.5f, 88, -11}, {8, 103, 0}}, 0.25f);
    const vec3 left = OnLeft(p);
    float bone = BodiesAndWings(p);
    const float roof = Overlap(Around(p * vec3(0.8f, 1, 1), Canal, 14) - 0.42f, p.y - 99.4f, 0.2f);
    bone = Join(Join(bone, roof, 0.5f), Crests(p), 0.4f);
    bone = Join(bone, UpperProcesses(left), 0.35f);
    for (const vec3& seam : Seams())
        bone = Join(bone, Rod(left, {0, seam.y, seam.z}, seam, 0.15f), 0.3f);
    for (int i = 0; i < Openings; ++i) {
        const vec3 through = normalize(vec3(0.05f, 0.55f - 0.15f * float(i), -1));
        const vec3 front = BeforeOpenings[i] - through * 1.6f, back = BeforeOpenings[i] + through * 4.5f;
        bone = Carve(bone, Rod(left, front, back, 0.50f - 0.05f * float(i), 0.30f), 0.25f);
    }
    bone = Carve(bone, Around(p * vec3(0.8f, 1, 1), Canal, 14), 0.15f);
    return Carve(bone, hip.Distance(left) - 0.02f, 0.06f); // the joint with the hip bone
}

float HeightOnSacrum(vec3 p) { return TurnX(p - Base, -Tilt).y; }

} // namespace Drawing
