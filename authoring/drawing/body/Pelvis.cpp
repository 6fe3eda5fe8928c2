#include "authoring/drawing/body/Pelvis.h"

#include "authoring/drawing/body/HipBone.h"
#include "authoring/drawing/shapes/Sheet.h"

namespace Drawing {

namespace {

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
    hip.Polish(3);
    sacrum.Polish(6);
    const Mesh coccyx = Polygonise(Coccyx, {{-1.5f, 85, -8.5f}, {1.5f, 89.3f, -5}}, min(cell, 0.12f));
    Parts parts = {{sacrum, Tissue::Bone, "01530010"}, {coccyx, Tissue::Bone, "01530020"}};
    AppendPair(parts, {hip, Tissue::Bone, "01520010"});
    return parts;
}

} // namespace Drawing
