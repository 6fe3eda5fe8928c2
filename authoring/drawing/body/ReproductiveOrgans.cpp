#include "authoring/drawing/body/ReproductiveOrgans.h"

#include "authoring/drawing/body/Organs.h"
#include "authoring/drawing/shapes/Noise.h"
#include "authoring/drawing/shapes/Polygoniser.h"

namespace Drawing {

namespace {

/// Leans forwards over the bladder.
float Uterus(vec3 p) {
    static const Curve body{{{0, 90.4f, -1.5f, 0.85f},
                             {0, 91.6f, -1.2f, 0.95f},
                             {0, 93.0f, -0.2f, 1.35f},
                             {0, 94.0f, 1.4f, 1.5f}}};
    const vec3 narrow(p.x * 0.68f, p.y, p.z);
    const float horns = Rod(OnLeft(p), {0, 94.1f, 1.2f}, {2.4f, 94.6f, 0.9f}, 0.9f, 0.42f);
    return Join(Around(narrow, body, 12), horns, 0.8f);
}

float Vagina(vec3 p) {
    static const Curve tube{{{0, 90.9f, -1.6f, 0.9f},
                             {0, 88.0f, -0.9f, 0.72f},
                             {0, 84.6f, 0.8f, 0.62f},
                             {0, 83.4f, 1.6f, 0.55f}}};
    const vec3 narrow(p.x * 0.6f, p.y, p.z);
    return Around(narrow, tube, 14) + 0.05f * std::sin(p.y * 7);
}

/// Labia and clitoris, between the thighs.
float Vulva(vec3 p) {
    const vec3 left = OnLeft(p);
    static const Curve outer{{{0.5f, 85.0f, 5.6f, 0.55f},
                              {1.15f, 83.4f, 4.0f, 0.8f},
                              {1.2f, 82.6f, 1.8f, 0.75f},
                              {0.6f, 82.7f, 0.0f, 0.45f}}};
    static const Curve inner{{{0.16f, 84.2f, 4.6f, 0.2f},
                              {0.4f, 83.0f, 3.2f, 0.26f},
                              {0.42f, 82.6f, 1.6f, 0.24f},
                              {0.2f, 82.8f, 0.5f, 0.16f}}};
    const float folds = min(Around(left, outer, 14), Around(left, inner, 12));
    return Join(folds, Ellipsoid(p - vec3(0, 84.2f, 4.9f), {0.3f, 0.35f, 0.35f}), 0.2f);
}

float Ovary(vec3 p) {
    const vec3 q = TurnZ(p - vec3(3.9f, 93.0f, -1.2f), 25);
    return Ellipsoid(q, {0.75f, 1.45f, 0.85f}) +
           0.05f * std::sin(q.x * 5) * std::sin(q.y * 4) * std::sin(q.z * 5);
}

/// Ends in fringes over the ovary.
Mesh UterineTube() {
    Mesh tube = Tube({{{2.2f, 94.6f, 0.9f, 0.26f},
                       {3.2f, 95.2f, 0.4f, 0.24f},
                       {4.4f, 95.2f, -0.6f, 0.32f},
                       {5.0f, 94.2f, -1.6f, 0.45f},
                       {4.8f, 93.4f, -1.9f, 0.55f}}},
                     60, 14);
    constexpr int Fringes = 7;
    for (int i = 0; i < Fringes; ++i) {
        const float angle = 2 * Pi * float(i) / Fringes, x = std::cos(angle), z = std::sin(angle);
        tube.Append(Tube({{{4.8f + 0.25f * x, 93.3f, -1.9f + 0.25f * z, 0.16f},
                           {4.75f + 0.6f * x, 92.7f, -1.9f + 0.6f * z, 0.15f},
                           {4.65f + 0.8f * x, 92.1f, -1.9f + 0.7f * z, 0.08f}}},
                         14, 8));
    }
    return tube;
}

/// Lobes like grapes on ducts that gather at the nipple.
Mesh MammaryGland() {
    constexpr int Lobes = 16, Lobules = 7;
    constexpr vec3 Nipple(8.9f, 128.6f, 15.0f);
    Mesh gland = Tube({{vec4(Nipple - vec3(0, 0, 0.9f), 0.62f), vec4(Nipple, 0.5f)}}, 8, 14);
    for (int i = 0; i < Lobes; ++i) {
        const float angle = 2 * Pi * (float(i) + 0.3f * Random(i, 0, 1)) / Lobes,
                    reach = 3.3f + 1.1f * Random(i, 0, 2);
        const vec3 aside(std::cos(angle), std::sin(angle), 0), across(-aside.y, aside.x, 0);
        gland.Append(Tube(
            {{vec4(Nipple - vec3(0, 0, 0.6f), 0.13f), vec4(Nipple + aside * 1.3f - vec3(0, 0, 0.8f), 0.16f),
              vec4(Nipple + aside * reach - vec3(0, 0, 2.2f), 0.12f)}},
            20, 8));
        for (int k = 0; k < Lobules; ++k) {
            const float far = mix(0.45f, 1.0f, float(k) / (Lobules - 1)) * reach;
            const float beside = (k % 2 ? 0.42f : -0.42f) * far / reach, deep = 0.7f + 0.11f * far * far;
            const vec3 at =
                Nipple + aside * far + across * beside - vec3(0, 0, deep + 0.3f * Random(i, k, 3));
            const float size = 0.42f + 0.18f * Random(i, k, 4);
            gland.Append(Tube({{vec4(at - aside * 0.15f, size), vec4(at + aside * 0.15f, size)}}, 3, 12));
        }
    }
    return gland;
}

float Penis(vec3 p) {
    static const Curve shaft{{{0, 85.2f, 2.4f, 0.9f},
                              {0, 85.2f, 4.8f, 1.05f},
                              {0, 85.4f, 7.2f, 1.25f},
                              {0, 83.4f, 9.2f, 1.3f},
                              {0, 79.6f, 9.9f, 1.3f},
                              {0, 77.4f, 10.0f, 1.25f}}};
    const float tip = Ellipsoid(p - vec3(0, 76.4f, 10.0f), {1.45f, 1.7f, 1.45f});
    const float crura = Rod(OnLeft(p), {0.2f, 85.2f, 3.4f}, {2.6f, 83.8f, 0.4f}, 0.75f, 0.4f);
    return Join(min(Around(p, shaft, 24), tip), crura, 0.7f);
}

float Testis(vec3 p) {
    const vec3 q = p - vec3(1.75f, 79.4f, 6.6f);
    const float ball = Ellipsoid(q, {1.25f, 2.0f, 1.4f});
    static const Curve epididymis{{{0.3f, 2.1f, -0.4f, 0.5f},
                                   {0.3f, 1.2f, -1.5f, 0.4f},
                                   {0.2f, -0.8f, -1.5f, 0.36f},
                                   {0.1f, -1.9f, -0.8f, 0.34f}}};
    return min(ball, Around(q, epididymis, 10));
}

const Curve DeferentDuct{{{1.8f, 77.6f, 5.7f, 0.17f},
                          {2.3f, 80.4f, 4.9f, 0.17f},
                          {2.7f, 85.0f, 6.6f, 0.17f},
                          {4.2f, 89.8f, 7.3f, 0.17f},
                          {6.0f, 93.8f, 6.6f, 0.17f},
                          {5.4f, 95.0f, 4.0f, 0.17f},
                          {4.2f, 93.4f, 0.6f, 0.17f},
                          {2.4f, 91.8f, -0.9f, 0.2f},
                          {0.8f, 89.6f, -0.6f, 0.26f},
                          {0.4f, 88.2f, 0.8f, 0.15f}}};

float Prostate(vec3 p) { return Ellipsoid(p - vec3(0, 87.3f, 1.6f), {1.9f, 1.3f, 1.4f}); }

float SeminalGland(vec3 p) {
    const float gland = Rod(p, {0.8f, 88.4f, -0.3f}, {3.2f, 90.4f, -0.9f}, 0.4f, 0.62f);
    return gland + 0.1f * std::sin(p.x * 6) * std::sin(p.y * 5);
}

const Organ Organs[] = {
    {"13530020", Uterus, {{-4, 88.5f, -4}, {4, 97, 4}}},
    {"13530030", Vagina, {{-2.5f, 82, -3.5f}, {2.5f, 92.5f, 3}}},
    {"13530040", Vulva, {{-2.8f, 81, -1.2f}, {2.8f, 86.2f, 6.8f}}},
    {"13520020", Ovary, {{2.4f, 91, -2.8f}, {5.4f, 95, 0.4f}}, true},
    {"13530050", Penis, {{-3.8f, 74, -0.8f}, {3.8f, 87.4f, 12}}},
    {"13520040", Testis, {{0, 76.4f, 4}, {3.6f, 82.4f, 8.6f}}, true},
    {"13530010", Prostate, {{-2.5f, 85.4f, -0.4f}, {2.5f, 89.2f, 3.6f}}},
    {"13520010", SeminalGland, {{-0.1f, 87.4f, -2.2f}, {4.4f, 91.6f, 0.8f}}, true},
};

} // namespace

float MaleGenitalSkin(vec3 p) {
    const float scrotum = Ellipsoid(p - vec3(0, 80.2f, 6.2f), {3.5f, 3.9f, 2.6f});
    return Join(scrotum, Penis(p) - 0.25f, 0.8f);
}

Parts MakeReproductiveOrgans(float cell) {
    Parts parts;
    AppendOrgans(parts, Organs, min(cell, 0.14f));
    AppendPair(parts, {UterineTube(), Tissue::Organ, "13520030"});
    AppendPair(parts, {Tube(DeferentDuct, 120, 10), Tissue::Organ, "13520050"});
    AppendPair(parts, {MammaryGland(), Tissue::Organ, "13320010"});
    return parts;
}

} // namespace Drawing
