#include "authoring/drawing/body/Pelvis.h"

#include "authoring/drawing/shapes/Sheet.h"

namespace Drawing {

namespace {

/// The wing of the hip bone, from its crest down to the joint; each line runs from the back to the front.
const Sheet& Wing() {
    static const Sheet wing({{{{4.4f, 99.8f, -8.3f, 0.75f},
                               {6.6f, 103.4f, -7.0f, 0.62f},
                               {10.3f, 105.4f, -3.9f, 0.55f},
                               {13.3f, 104.6f, 0.0f, 0.75f},
                               {13.8f, 101.8f, 3.2f, 0.55f},
                               {12.5f, 98.7f, 5.0f, 0.65f}}},
                             {{{4.5f, 97.8f, -7.9f, 0.95f},
                               {6.4f, 100.6f, -6.4f, 0.55f},
                               {9.2f, 101.6f, -3.6f, 0.24f},
                               {11.8f, 101.0f, -0.4f, 0.24f},
                               {12.5f, 99.2f, 2.6f, 0.35f},
                               {11.9f, 97.3f, 4.4f, 0.50f}}},
                             {{{4.8f, 95.6f, -7.1f, 0.85f},
                               {6.2f, 97.0f, -5.4f, 0.80f},
                               {8.0f, 97.4f, -3.3f, 0.55f},
                               {9.9f, 97.2f, -0.8f, 0.50f},
                               {10.8f, 96.5f, 1.6f, 0.55f},
                               {10.9f, 95.4f, 3.6f, 0.65f}}},
                             {{{5.8f, 94.6f, -5.2f, 0.70f},
                               {6.4f, 94.6f, -4.3f, 1.00f},
                               {7.2f, 94.4f, -2.9f, 1.20f},
                               {8.3f, 94.2f, -0.8f, 1.20f},
                               {9.1f, 94.0f, 1.0f, 1.20f},
                               {9.6f, 93.9f, 2.8f, 0.90f}}}},
                            16, 28);
    return wing;
}

float HipBone(vec3 p) {
    const vec3 q = p - HipJoint;
    const float cup = Overlap(Ball(q + OutOfSocket * 0.3f, 3.3f), dot(q, OutOfSocket) - 0.7f, 0.5f);
    float bone = Join(Wing().Distance(p), cup, 1.6f);

    const Curve pubis{{{6.6f, 92.2f, 2.4f, 1.25f},
                       {4.4f, 91.6f, 4.3f, 0.85f},
                       {2.4f, 90.2f, 5.2f, 0.85f},
                       {1.25f, 88.6f, 5.1f, 0.85f},
                       {1.2f, 87.0f, 4.5f, 0.75f}}};
    const Curve lowerEdge{{{1.3f, 87.2f, 4.5f, 0.80f},
                           {2.6f, 85.2f, 3.0f, 0.72f},
                           {4.2f, 83.5f, 0.6f, 0.80f},
                           {5.6f, 82.6f, -1.8f, 0.95f}}};
    const Curve ischium{{{8.0f, 89.6f, -2.2f, 1.7f},
                         {7.4f, 87.0f, -3.4f, 1.45f},
                         {6.6f, 84.4f, -3.4f, 1.45f},
                         {5.9f, 83.0f, -2.2f, 1.15f}}};
    bone = Join(bone, Join(Around(p, pubis, 12), Around(p, lowerEdge, 10), 0.6f), 0.9f);
    bone = Join(bone, Around(p, ischium, 10), 1.1f);
    const float spine = Rod(p, {6.8f, 89.8f, -3.6f}, {5.0f, 89.4f, -5.0f}, 0.75f, 0.28f);
    const float lowerFrontSpine = Ball(p - vec3(10.5f, 94.9f, 3.9f), 0.75f);
    bone = Join(Join(bone, spine, 0.7f), lowerFrontSpine, 0.7f);

    const float socket = max(Ball(q, 2.72f), -dot(q, OutOfSocket) - 2.6f);
    bone = Carve(bone, socket, 0.25f);
    const float notch = Rod(p, HipJoint + OutOfSocket * 1.2f + vec3(-0.4f, -1.6f, 0.4f),
                            HipJoint + OutOfSocket * 2.0f + vec3(-1.0f, -3.4f, 0.8f), 0.75f);
    return Carve(bone, notch, 0.5f);
}

/// How far the sacrum reaches to the sides and backwards, from its upper face to its tip.
const Sheet& SacrumPlate() {
    static const Sheet plate = [] {
        const struct {
            float height, depth, width, middle, side;
        } levels[] = {{98.7f, -3.4f, 4.9f, 1.25f, 0.95f}, {97.0f, -4.9f, 4.6f, 1.20f, 1.10f},
                      {94.8f, -6.6f, 3.9f, 0.95f, 0.95f}, {92.6f, -7.7f, 2.9f, 0.75f, 0.65f},
                      {90.6f, -8.1f, 2.2f, 0.60f, 0.45f}, {89.0f, -7.8f, 1.2f, 0.50f, 0.35f}};
        std::vector<Curve> lines;
        for (const auto& [y, z, width, middle, side] : levels) {
            lines.push_back({{{-width, y - 0.1f, z - 0.9f, side},
                              {-width * 0.5f, y, z - 0.1f, mix(side, middle, 0.5f)},
                              {0, y, z, middle},
                              {width * 0.5f, y, z - 0.1f, mix(side, middle, 0.5f)},
                              {width, y - 0.1f, z - 0.9f, side}}});
        }
        return Sheet(lines, 20, 16);
    }();
    return plate;
}

float Sacrum(vec3 p) {
    const vec3 left = OnLeft(p);
    float bone = SacrumPlate().Distance(p);
    const vec3 upperFace = TurnX(p - vec3(0, 99.2f, -2.4f), -32);
    bone = Join(
        bone, Plate(length(vec2(upperFace.x, upperFace.z * 1.3f)) - 2.5f, std::abs(upperFace.y) - 0.9f, 0.3f),
        0.9f);
    const Curve crest{{{0, 99.0f, -6.0f, 0.45f},
                       {0, 96.6f, -7.2f, 0.42f},
                       {0, 94.0f, -8.3f, 0.36f},
                       {0, 91.2f, -8.6f, 0.25f}}};
    bone = Join(bone, Around(p, crest, 10), 0.7f);
    const vec3 before[] = {
        {1.85f, 97.3f, -4.0f}, {1.65f, 95.1f, -5.6f}, {1.45f, 93.0f, -6.8f}, {1.2f, 91.2f, -7.4f}};
    bone = Join(bone, Rod(left, {1.7f, 98.6f, -5.4f}, {1.9f, 100.2f, -5.2f}, 0.65f, 0.5f), 0.5f);
    for (int i = 0; i < 4; ++i) {
        const vec3 through = normalize(vec3(0.15f, 0.35f + 0.1f * (3 - i), -1));
        bone =
            Carve(bone, Rod(left, before[i] - through * 1.5f, before[i] + through * 4.0f, 0.46f - 0.05f * i),
                  0.35f);
    }
    return bone;
}

float Coccyx(vec3 p) {
    const vec3 left = OnLeft(p);
    float bone = Ellipsoid(p - vec3(0, 87.9f, -7.3f), {1.05f, 0.62f, 0.45f});
    bone = Join(bone, Rod(left, {0.6f, 88.1f, -7.4f}, {0.75f, 88.7f, -7.6f}, 0.18f), 0.2f);
    bone = Join(bone, Ellipsoid(p - vec3(0, 87.0f, -6.8f), {0.65f, 0.58f, 0.42f}), 0.15f);
    bone = Join(bone, Ellipsoid(p - vec3(0, 86.2f, -6.2f), {0.48f, 0.54f, 0.38f}), 0.15f);
    return Join(bone, Ellipsoid(p - vec3(0, 85.6f, -5.6f), {0.36f, 0.46f, 0.34f}), 0.15f);
}

} // namespace

Parts MakePelvis(float cell) {
    Mesh hip = Polygonise(HipBone, {{0, 80, -10.5f}, {15.5f, 107, 7}}, cell, 2.0f),
         sacrum = Polygonise(Sacrum, {{-7, 87, -11}, {7, 102, 1}}, cell, 2.0f);
    hip.Polish(8);
    sacrum.Polish(6);
    const Mesh coccyx = Polygonise(Coccyx, {{-1.5f, 85, -8.5f}, {1.5f, 89.3f, -5}}, min(cell, 0.12f));
    Parts parts = {{sacrum, Tissue::Bone, "01530010"}, {coccyx, Tissue::Bone, "01530020"}};
    AppendPair(parts, {hip, Tissue::Bone, "01520010"});
    return parts;
}

} // namespace Drawing
