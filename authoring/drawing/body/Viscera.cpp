#include "authoring/drawing/body/Viscera.h"

#include "authoring/drawing/body/Eyes.h"
#include "authoring/drawing/body/Lungs.h"
#include "authoring/drawing/body/Muscles.h"
#include "authoring/drawing/body/Organs.h"
#include "authoring/drawing/body/ReproductiveOrgans.h"

namespace Drawing {

namespace {

float Liver(vec3 p) {
    const float right = Ellipsoid(p - vec3(-5.6f, 117.2f, 1.2f), {7.0f, 6.0f, 6.6f});
    const float left = Ellipsoid(TurnZ(p - vec3(2.0f, 119.6f, 3.8f), 8), {6.4f, 2.4f, 3.4f});
    const float below = Ellipsoid(p - vec3(-2.0f, 110.0f, -1.0f), {9.0f, 5.0f, 7.0f});
    return Overlap(Carve(Join(right, left, 2.0f), below, 1.0f), BelowDiaphragm(p) + 0.5f, 0.5f);
}

float Kidney(vec3 p) {
    const vec3 q = TurnZ(p - vec3(5.9f, 111.6f, -4.6f), -10);
    return Carve(Ellipsoid(q, {2.7f, 5.3f, 1.9f}), Ellipsoid(q - vec3(-2.9f, 0, 0.3f), {1.2f, 1.8f, 1.2f}),
                 0.9f);
}

float Spleen(vec3 p) { return Ellipsoid(TurnZ(p - vec3(9.2f, 116.6f, -4.4f), -20), {1.7f, 4.8f, 2.8f}); }
float Bladder(vec3 p) { return Ellipsoid(p - vec3(0, 90.5f, 2.6f), {2.9f, 2.1f, 2.0f}); }
float AdrenalGland(vec3 p) { return Ellipsoid(TurnZ(p - vec3(4.7f, 117.6f, -4.2f), 25), {1.6f, 1.0f, 0.5f}); }

float Thyroid(vec3 p) {
    const vec3 left = OnLeft(p);
    const float lobe = Rod(left, {1.55f, 145.8f, 2.6f}, {1.75f, 149.6f, 3.0f}, 0.95f, 0.55f);
    return Join(lobe, Rod(p, {-1.2f, 146.2f, 3.6f}, {1.2f, 146.2f, 3.6f}, 0.5f), 0.5f);
}

const Organ Organs[] = {
    {"11430010", Liver, {{-14, 108, -8}, {10, 126, 10}}},
    {"12420010", Kidney, {{2, 105, -7.5f}, {10, 118, -1.5f}}, true},
    {"06420010", Spleen, {{5, 110, -8.5f}, {14, 123, 0}}},
    {"12530010", Bladder, {{-4, 87.5f, 0}, {4, 94.5f, 5.5f}}},
    {"10420010", AdrenalGland, {{2.5f, 116, -5}, {6.8f, 119.4f, -3.4f}}, true},
    {"10230010", Thyroid, {{-3, 144.4f, 1}, {3, 150.6f, 4.6f}}},
};

/// Many bends within the frame of the large intestine.
Curve SmallIntestine() {
    Curve gut;
    constexpr int Points = 110;
    for (int i = 0; i <= Points; ++i) {
        const float t = float(i) / Points, row = t * 9;
        const float x = 6.2f * std::sin(row * Pi), y = 107.5f - 10.2f * t + 0.9f * std::sin(row * Pi * 2);
        const float z = 3.4f + 2.6f * std::sin(row * Pi * 0.5f + 0.8f) * (1 - 0.3f * t);
        gut.points.push_back({x, y, z, 1.15f});
    }
    return gut;
}

const Curve Stomach{{{1.2f, 121.0f, -0.6f, 0.9f},
                     {3.6f, 120.4f, 0.0f, 2.4f},
                     {6.6f, 117.6f, 1.2f, 3.0f},
                     {6.0f, 112.6f, 3.6f, 2.6f},
                     {2.4f, 110.4f, 4.8f, 1.8f},
                     {-1.4f, 111.6f, 4.0f, 1.0f}}};
const Curve LargeIntestine{{{-9.4f, 99.0f, 2.2f, 2.2f},
                            {-10.2f, 105.0f, 1.2f, 2.2f},
                            {-9.4f, 111.0f, 1.6f, 2.1f},
                            {-4.0f, 109.4f, 6.4f, 2.0f},
                            {3.0f, 109.0f, 7.2f, 1.9f},
                            {9.4f, 112.6f, 2.2f, 1.9f},
                            {10.4f, 106.0f, 0.2f, 1.8f},
                            {9.6f, 98.6f, 1.8f, 1.7f},
                            {5.6f, 97.0f, -1.0f, 1.6f},
                            {1.2f, 97.0f, -3.6f, 1.6f},
                            {0, 91.0f, -5.4f, 1.8f},
                            {0, 85.4f, -3.6f, 1.0f}}};
const Curve Pancreas{{{-3.6f, 110.6f, -0.4f, 1.5f},
                      {0.4f, 112.2f, 1.2f, 1.1f},
                      {4.6f, 113.8f, -1.4f, 1.0f},
                      {7.8f, 115.4f, -3.4f, 0.6f}}};
const Curve Oesophagus{{{0, 150.0f, 0.9f, 0.75f},
                        {0.3f, 143.0f, -1.5f, 0.7f},
                        {0.4f, 137.0f, -3.7f, 0.65f},
                        {0.2f, 131.0f, -4.2f, 0.7f},
                        {0.6f, 126.0f, -3.4f, 0.7f},
                        {1.2f, 121.0f, -0.8f, 0.8f}}};
const Curve Ureter{{{4.0f, 110.6f, -3.8f, 0.28f},
                    {3.9f, 101.0f, 0.8f, 0.26f},
                    {5.4f, 94.6f, -1.8f, 0.26f},
                    {1.6f, 90.4f, 1.4f, 0.26f}}};
Mesh Gut(const Curve& course, float bulge) {
    const float bulges = 2.2f * float(course.points.size());
    const auto size = [&](float t) {
        return vec2(course.At(t).w * (1 - bulge * std::pow(std::cos(t * bulges * Pi), 8.0f)));
    };
    return Sweep(
        course,
        {.halfSize = size, .widthTowards = {}, .rings = 24 * int(course.points.size()), .around = 20});
}

} // namespace

Parts MakeViscera(float cell) {
    Parts parts = MakeReproductiveOrgans(cell);
    Append(parts, MakeEyes(cell));
    Append(parts, MakeLungs(cell));
    AppendOrgans(parts, Organs, cell);
    parts.push_back({Tube(Stomach, 90, 32), Tissue::Organ, "11430020"});
    parts.push_back({Tube(SmallIntestine(), 700, 12), Tissue::Organ, "11430030"});
    parts.push_back({Gut(LargeIntestine, 0.2f), Tissue::Organ, "11430040"});
    parts.push_back({Tube(Pancreas, 60, 20), Tissue::Organ, "11430050"});
    parts.push_back({Tube(Oesophagus, 60, 16), Tissue::Organ, "11330010"});
    AppendPair(parts, {Tube(Ureter, 60, 10), Tissue::Organ, "12420020"});
    return parts;
}

} // namespace Drawing
