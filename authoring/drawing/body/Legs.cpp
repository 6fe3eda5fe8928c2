#include "authoring/drawing/body/Legs.h"

#include "authoring/drawing/body/Pelvis.h"

namespace Drawing {

namespace {

float ThighTop(vec3 p) {
    const vec3 neckEnd(12.6f, 87.6f, -0.5f);
    const float neck = Rod(p, HipJoint, neckEnd, 1.45f, 1.75f);
    const float greater = Ellipsoid(TurnZ(p - vec3(14.0f, 89.3f, -1.3f), 12), {1.35f, 2.5f, 1.95f});
    const float lesser = Ellipsoid(p - vec3(11.6f, 84.0f, -1.9f), {0.85f, 1.2f, 0.85f});
    const float crest = Rod(p, {13.4f, 89.6f, -2.6f}, {11.9f, 84.6f, -2.2f}, 0.55f, 0.5f);
    float bone = Join(Ball(p - HipJoint, 2.4f), neck, 0.6f);
    bone = Join(Join(bone, greater, 0.9f), lesser, 0.8f);
    return Join(bone, crest, 0.7f);
}

float ThighBottom(vec3 p) {
    const float inner = Ellipsoid(TurnX(p - vec3(6.9f, 49.1f, -1.1f), -8), {1.5f, 2.35f, 3.15f});
    const float outer = Ellipsoid(TurnX(p - vec3(11.1f, 49.2f, -1.0f), -8), {1.55f, 2.35f, 3.2f});
    const float between = Ellipsoid(p - vec3(9.0f, 50.6f, 0.1f), {2.6f, 1.9f, 2.0f});
    float bone = Join(Join(inner, outer, 0.5f), between, 0.9f);
    bone = Join(bone, Ball(p - vec3(6.2f, 50.6f, -1.1f), 1.0f), 1.8f);
    bone = Join(bone, Ball(p - vec3(11.9f, 50.6f, -1.1f), 1.0f), 1.8f);
    const float notch = Rod(p, {9.0f, 47.0f, -4.6f}, {9.0f, 47.2f, -0.6f}, 1.05f, 0.85f);
    const float track = Rod(p, {9.3f, 51.8f, 3.4f}, {9.1f, 48.4f, 3.0f}, 0.9f);
    return Carve(Carve(bone, notch, 0.6f), track, 1.0f);
}

float Femur(vec3 p) {
    const Curve shaft{{{12.9f, 87.0f, -0.7f, 1.85f},
                       {12.9f, 82.5f, -0.1f, 1.55f},
                       {12.3f, 75.0f, 0.8f, 1.36f},
                       {11.3f, 66.0f, 1.2f, 1.34f},
                       {10.2f, 58.0f, 0.8f, 1.50f},
                       {9.4f, 52.5f, 0.0f, 2.05f}}};
    const Curve line{{{12.6f, 83.5f, -1.7f, 0.35f},
                      {12.1f, 75.0f, -0.6f, 0.40f},
                      {11.2f, 66.0f, -0.2f, 0.38f},
                      {10.2f, 58.0f, -0.4f, 0.30f},
                      {9.7f, 54.0f, 0.2f, 0.30f}}};
    float bone = Join(Around(p, shaft, 16), Around(p, line, 8), 0.5f);
    bone = Join(bone, ThighTop(p), 1.0f);
    return Join(bone, ThighBottom(p), 1.6f);
}

float Patella(vec3 p) {
    const vec3 q = TurnX(p - vec3(9.2f, 50.4f, 3.35f), 6);
    const float disc = Ellipsoid(q, {2.1f, 2.05f, 1.05f});
    return Join(disc, Rod(q, {0, -1.0f, 0}, {0, -1.9f, 0}, 0.85f, 0.5f), 1.2f);
}

float Tibia(vec3 p) {
    const float inner = Ellipsoid(p - vec3(7.3f, 45.0f, -1.4f), {2.2f, 2.3f, 2.75f});
    const float outer = Ellipsoid(p - vec3(10.9f, 45.0f, -1.5f), {2.2f, 2.3f, 2.55f});
    const float top = Overlap(Join(inner, outer, 1.3f), p.y - 46.2f, 0.4f);
    float bone = Join(top, Rod(p, {9.1f, 45.6f, -1.4f}, {9.1f, 46.5f, -1.5f}, 0.75f, 0.3f), 0.4f);
    const Curve shaft{{{9.1f, 43.9f, -1.4f, 2.55f},
                       {9.0f, 40.0f, -0.9f, 1.75f},
                       {8.7f, 33.0f, -1.2f, 1.22f},
                       {8.3f, 22.0f, -1.9f, 1.02f},
                       {8.1f, 14.0f, -2.4f, 1.15f},
                       {8.0f, 10.3f, -2.5f, 1.75f}}};
    const Curve shin{{{9.4f, 41.8f, 0.7f, 0.90f},
                      {9.2f, 38.0f, 0.4f, 0.55f},
                      {8.8f, 30.0f, -0.2f, 0.40f},
                      {8.3f, 21.0f, -1.2f, 0.35f},
                      {8.1f, 16.0f, -2.0f, 0.30f}}};
    bone = Join(bone, Around(p, shaft, 16), 1.4f);
    bone = Join(bone, Around(p, shin, 10), 1.0f);
    const float foot = Box(p - vec3(8.1f, 9.5f, -2.5f), {2.0f, 1.4f, 1.9f}, 1.2f);
    bone = Join(bone, foot, 1.0f);
    const float ankle = Rod(p, {6.4f, 9.2f, -2.2f}, {6.0f, 7.5f, -2.2f}, 0.95f, 0.70f);
    return Carve(Join(bone, ankle, 0.6f), max(Rod(p, {5, 6.2f, -2.6f}, {12, 6.2f, -2.6f}, 2.15f), 6.9f - p.x),
                 0.3f);
}

float Fibula(vec3 p) {
    const Curve shaft{{{12.4f, 43.2f, -3.2f, 1.10f},
                       {12.5f, 40.6f, -3.3f, 0.78f},
                       {12.2f, 33.0f, -3.5f, 0.62f},
                       {11.4f, 20.0f, -3.4f, 0.62f},
                       {10.9f, 11.0f, -3.0f, 0.78f},
                       {11.0f, 8.2f, -2.9f, 1.02f},
                       {11.1f, 6.2f, -3.1f, 0.62f}}};
    return Join(Around(p, shaft, 20), Rod(p, {12.5f, 43.2f, -3.5f}, {12.5f, 44.2f, -3.7f}, 0.6f, 0.3f), 0.5f);
}

} // namespace

Parts MakeLegs(float cell) {
    const struct {
        const char* id;
        Shape shape;
        Bounds bounds;
    } bones[] = {{"01720190", Femur, {{4, 45, -6}, {17, 95, 5}}},
                 {"01720290", Patella, {{6.5f, 47, 2}, {12, 53, 6}}},
                 {"01720210", Tibia, {{4, 5.5f, -6}, {14, 48, 3}}},
                 {"01720220", Fibula, {{9, 4.5f, -5.5f}, {14.5f, 46, -1}}}};
    Parts legs;
    for (const auto& [id, shape, bounds] : bones)
        AppendPair(legs, {Polygonise(shape, bounds, cell, 2.0f), Tissue::Bone, id});
    return legs;
}

} // namespace Drawing
