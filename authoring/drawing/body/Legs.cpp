#include "authoring/drawing/body/Legs.h"

#include "authoring/drawing/body/Femur.h"
#include "authoring/drawing/body/HipBone.h"

namespace Drawing {

namespace {

/// Its back is shaped by the track in which it glides.
float Patella(vec3 p) {
    const vec3 q = TurnX(p - vec3(9.3f, 49.9f, 3.3f), 6);
    const float disc = Ellipsoid(q, {2.15f, 2.0f, 1.2f});
    const float tip = Rod(q, {0, -1.0f, 0.1f}, {0, -2.1f, -0.1f}, 0.85f, 0.42f);
    return Carve(Join(disc, tip, 1.1f), Femur(p) - 0.22f, 0.25f);
}

float Tibia(vec3 p) {
    const float inner = Ellipsoid(p - vec3(7.3f, 45.0f, -1.4f), {2.2f, 2.3f, 2.75f});
    const float outer = Ellipsoid(p - vec3(10.9f, 45.0f, -1.5f), {2.2f, 2.3f, 2.55f});
    const float top = Overlap(Join(inner, outer, 1.3f), p.y - 46.36f, 0.4f);
    float bone = Join(top, Rod(p, {9.1f, 45.7f, -1.4f}, {9.1f, 46.7f, -1.5f}, 0.75f, 0.3f), 0.4f);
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
    const float ankle = Ellipsoid(TurnZ(p - vec3(6.35f, 8.7f, -2.2f), -8), {0.95f, 2.0f, 1.45f});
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
    const float tip = Rod(p, {12.5f, 43.2f, -3.5f}, {12.5f, 44.2f, -3.7f}, 0.6f, 0.3f);
    return Carve(Join(Around(p, shaft, 20), tip, 0.5f), Tibia(p) - 0.08f, 0.15f);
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

const Sampled& BonesOfLeg() {
    static const Sampled bones(
        [](vec3 p) {
            if (p.y > 53)
                return min(HipBone(p), Femur(p));
            const float below = min(Tibia(p), Fibula(p));
            return p.y > 45 ? min(below, min(Femur(p), Patella(p))) : below;
        },
        {{0, 4, -11}, {18, 107, 7}}, 0.3f);
    return bones;
}

} // namespace Drawing
