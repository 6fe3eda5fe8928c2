#include "authoring/drawing/body/Diaphragm.h"

#include "authoring/drawing/body/Figure.h"
#include "authoring/drawing/shapes/Curve.h"
#include "authoring/drawing/shapes/Leaf.h"

#include <array>

namespace Drawing {

namespace {

constexpr float Thickness = 0.34f;
constexpr vec3 Middle(0, 112.5f, 1.0f), Radii(13.0f, 12.2f, 8.8f); // of the dome

vec3 OnDome(vec2 plan) {
    const vec2 q = (plan - vec2(Middle.x, Middle.z)) / vec2(Radii.x, Radii.z);
    return {plan.x, Middle.y + Radii.y * std::sqrt(max(1 - dot(q, q), 0.0f)), plan.y};
}

/// Where fibres leave the central tendon, which is shaped like a clover leaf, seen from above, and where they
/// end: on the arches over the muscles of the loin, along the ribs, on the tip of the breastbone. The left
/// half, from the back.
constexpr struct {
    vec2 tendon;
    vec3 end;
} Fibres[] = {
    {{3.2f, -2.3f}, {2.9f, 115.4f, -3.0f}}, {{4.7f, -2.7f}, {3.8f, 116.5f, -2.8f}},
    {{6.1f, -2.8f}, {5.0f, 114.4f, -4.0f}}, {{7.4f, -2.4f}, {6.8f, 115.3f, -5.0f}},
    {{8.5f, -1.4f}, {9.0f, 113.2f, -6.2f}}, {{8.9f, -0.2f}, {12.2f, 113.2f, -2.0f}},
    {{8.5f, 0.9f}, {12.4f, 114.0f, 2.8f}},  {{7.2f, 1.7f}, {11.0f, 115.4f, 5.9f}},
    {{5.6f, 2.1f}, {9.6f, 116.6f, 8.3f}},   {{4.3f, 2.8f}, {7.6f, 118.6f, 9.8f}},
    {{3.4f, 3.9f}, {5.6f, 121.5f, 10.3f}},  {{2.0f, 4.9f}, {3.2f, 124.2f, 10.1f}},
};
constexpr int Rows = 6;
using Fibre = std::array<vec3, Rows>;

/// The two legs hold on to the spine beside the aorta. Each has an edge towards the middle and an outer one.
constexpr Fibre RightLeg[] = {{{{0.75f, 123.7f, -1.6f},
                                {0.15f, 120.9f, -1.6f},
                                {0.15f, 117.5f, -0.9f},
                                {0.0f, 114.0f, -0.2f},
                                {-0.1f, 110.5f, 0.7f},
                                {-0.3f, 106.8f, 1.3f}}},
                              {{{-1.5f, 123.5f, -2.1f},
                                {-1.9f, 120.5f, -2.1f},
                                {-2.0f, 117.5f, -1.5f},
                                {-1.8f, 114.0f, -0.7f},
                                {-1.2f, 110.5f, 0.2f},
                                {-0.8f, 106.8f, 1.1f}}}},
                LeftLeg[] = {{{{1.65f, 123.7f, -1.7f},
                               {2.5f, 120.3f, -1.9f},
                               {2.35f, 117.5f, -1.7f},
                               {2.1f, 114.0f, -0.9f},
                               {1.9f, 111.2f, -0.1f},
                               {1.75f, 108.6f, 0.5f}}},
                             {{{2.8f, 123.4f, -2.1f},
                               {3.6f, 120.3f, -3.9f},
                               {3.6f, 117.5f, -2.8f},
                               {3.1f, 114.0f, -2.0f},
                               {2.7f, 111.2f, -0.8f},
                               {2.3f, 108.6f, 0.2f}}}};

/// Within the ribs.
vec3 BehindRibs(vec3 p) {
    constexpr float FromSkin = 2.6f;
    const vec3 inwards = normalize(vec3(-p.x, 0, 1 - p.z));
    for (int i = 0; i < 12; ++i)
        p += inwards * max(FigureWithoutArms(p, Sex::Male) + FromSkin, 0.0f);
    return p;
}

float BackOfDome(vec3 p) {
    const vec2 q = (vec2(p) - vec2(Middle)) / vec2(Radii);
    return Middle.z - 0.95f * Radii.z * std::sqrt(max(1 - dot(q, q), 0.0f));
}

/// Over the dome.
Fibre Spanned(vec2 tendon, vec3 end) {
    const vec3 from = normalize((OnDome(tendon) - Middle) / Radii), to = (end - Middle) / Radii;
    const float reach = length(to);
    const bool besideSpine = reach < 0.8f;
    Fibre fibre;
    for (int row = 0; row < Rows; ++row) {
        const float part = float(row) / (Rows - 1);
        const vec3 out = normalize(mix(from, to / reach, part)) * mix(1.0f, reach, part * part);
        vec3 place = Middle + Radii * out;
        if (besideSpine) // back around the liver, and only below it to the front
            place.z = mix(min(place.z, BackOfDome(place)), place.z, smoothstep(0.6f, 1.0f, part));
        fibre[std::size_t(row)] = BehindRibs(place);
    }
    return fibre;
}

/// From the right leg over the front to the left one.
const std::vector<Fibre>& AllFibres() {
    static const std::vector<Fibre> fibres = [] {
        std::vector<Fibre> all(std::begin(RightLeg), std::end(RightLeg));
        for (const auto& [tendon, end] : Fibres)
            all.push_back(Spanned({-tendon.x, tendon.y}, {-end.x, end.y, end.z}));
        all.push_back(Spanned({0, 5.3f}, {0, 125.2f, 9.9f}));
        for (auto fibre = std::rbegin(Fibres); fibre != std::rend(Fibres); ++fibre)
            all.push_back(Spanned(fibre->tendon, fibre->end));
        all.insert(all.end(), std::rbegin(LeftLeg), std::rend(LeftLeg));
        return all;
    }();
    return fibres;
}

/// One row through all fibres.
Curve Across(int row) {
    Curve line;
    for (const Fibre& fibre : AllFibres())
        line.points.push_back(vec4(fibre[std::size_t(row)], 0));
    return line;
}

Part Muscle() {
    std::vector<Curve> rows;
    for (int row = 0; row < Rows; ++row)
        rows.push_back(Across(row));
    const auto surface = [&](vec2 at) {
        Curve fibre;
        for (const Curve& row : rows)
            fibre.points.push_back(row.At(at.x));
        return vec3(fibre.At(at.y));
    };
    Part muscle{Leaf(surface, Thickness, 108, 16), Tissue::Muscle, "03330010"};
    // Behind the gullet both legs cross over the aorta, below which a tendon spans like an arch.
    const auto bridge = [](vec2 at) {
        const float aside = at.x * 2 - 1, arch = 1 - aside * aside;
        return vec3(mix(-0.1f, 2.6f, at.x), mix(116.4f + 1.2f * arch, 120.2f - 0.9f * arch, at.y),
                    mix(-0.95f, -1.75f, at.x) + 0.75f * arch - 0.25f * at.y);
    };
    muscle.mesh.Append(Leaf(bridge, Thickness, 10, 4));
    const Wire end(rows.back(), 80);
    Paint(muscle, [&](vec3 p) {
        const float aside = std::abs(p.x - 0.6f);
        const float legs = smoothstep(113.0f, 108.5f, p.y);
        const float arches = smoothstep(0.75f, 0.25f, end.Distance(p)) * smoothstep(9.0f, 7.5f, aside) *
                             smoothstep(1.0f, -1.0f, p.z);
        const float median = smoothstep(118.2f, 117.4f, p.y) * smoothstep(1.7f, 1.2f, std::abs(p.x - 1.25f)) *
                             smoothstep(115.5f, 116.5f, p.y);
        return TendonColor(max(legs, max(arches, median)));
    });
    return muscle;
}

/// Around the opening for the inferior vena cava.
Part Tendon() {
    constexpr vec3 Cava(-1.9f, 124.2f, 0.9f);
    constexpr float Opening = 1.3f;
    Curve outline = Across(0);
    outline.points.push_back(vec4(OnDome({1.2f, -1.5f}), 0));
    outline.points.push_back(outline.points.front());
    const auto surface = [&](vec2 at) {
        const vec3 edge(outline.At(at.x));
        const vec2 way(edge.x - Cava.x, edge.z - Cava.z);
        const vec2 rim = vec2(Cava.x, Cava.z) + normalize(way) * Opening;
        const vec3 place = OnDome(mix(vec2(edge.x, edge.z), rim, at.y));
        return vec3(place.x, mix(edge.y, place.y, smoothstep(0.0f, 0.2f, at.y)), place.z);
    };
    Part tendon{Leaf(surface, Thickness * 0.8f, 90, 8), Tissue::Muscle, "03330030"};
    Paint(tendon, [](vec3) { return TendonColor(1); });
    return tendon;
}

} // namespace

float BelowDiaphragm(vec3 p) { return Ellipsoid(p - Middle, Radii); }

Parts MakeDiaphragm() { return {Muscle(), Tendon()}; }

} // namespace Drawing
