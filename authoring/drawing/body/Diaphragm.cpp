#include "authoring/drawing/body/Diaphragm.h"

#include "authoring/drawing/body/Figure.h"
#include "authoring/drawing/body/Spine.h"
#include "authoring/drawing/shapes/Curve.h"
#include "authoring/drawing/shapes/Sampled.h"
#include "authoring/drawing/shapes/Sheet.h"
#include "authoring/drawing/shapes/Strand.h"

namespace Drawing {

namespace {

constexpr float HalfThickness = 0.2f;

/// Spine and aorta, before which it passes.
float BehindDiaphragm(vec3 p) {
    const vec3 spine = SpineAt(p.y);
    const float bodies = length(vec2(p.x, p.z - spine.z)) - 2.35f;
    const float aorta = Rod(p, {2.0f, 126, -3.9f}, {1.0f, 110, 0.6f}, 1.5f);
    return Join(bodies, aorta, 0.8f);
}

/// All below it. Around the dome it reaches down to the ribs.
float Below(vec3 p) {
    const float dome = BelowDiaphragm(p);
    const float brim = p.y - 116.3f - 0.16f * max(p.z, 0.0f) + 0.9f * clamp(dome, 0.0f, 3.0f);
    return Carve(Join(dome, brim * 0.75f, 1.2f), BehindDiaphragm(p), 1.2f);
}

/// Shaped like a clover leaf.
float Tendon(vec3 p) {
    const float middle = Ellipsoid({p.x, 0, p.z - 2.6f}, {3.4f, 9, 2.6f});
    const float sides = Ellipsoid(TurnY({std::abs(p.x) - 5.2f, 0, p.z + 0.2f}, 18), {4.2f, 9, 1.9f});
    return max(max(Join(middle, sides, 1.0f), 119.5f - p.y), 1.0f - BehindDiaphragm(p));
}

/// For the inferior vena cava and the oesophagus.
float Openings(vec3 p) {
    return min(Rod(p, {-2.0f, 121, 0.6f}, {-1.8f, 127, 1.1f}, 1.28f),
               Rod(p, {1.3f, 121, -0.8f}, {0.6f, 126, -3.3f}, 0.86f));
}

/// The two legs with which it holds on to the spine, beside the aorta: fleshy above, tendons below.
float Legs(vec3 p) {
    static const Strand right({{{-0.60f, 120.5f, -1.5f}, {0, 0, 1}, 1.30f, 0.22f},
                               {{-0.80f, 117.5f, -1.0f}, {0, 0, 1}, 1.10f, 0.34f},
                               {{-0.85f, 114.0f, -0.4f}, {0, 0, 1}, 0.85f, 0.36f},
                               {{-0.80f, 110.5f, 0.5f}, {0, 0, 1}, 0.58f, 0.24f},
                               {{-0.70f, 106.8f, 1.2f}, {0, 0, 1}, 0.36f, 0.10f}}),
        left({{{3.2f, 120.0f, -2.5f}, {0.4f, 0, 1}, 1.20f, 0.22f},
              {{2.85f, 117.0f, -2.3f}, {0.6f, 0, 1}, 1.00f, 0.32f},
              {{2.50f, 114.0f, -1.6f}, {0.7f, 0, 1}, 0.75f, 0.33f},
              {{2.20f, 111.2f, -0.6f}, {0.7f, 0, 1}, 0.50f, 0.22f},
              {{2.00f, 108.6f, 0.1f}, {0.6f, 0, 1}, 0.30f, 0.10f}});
    return Join(right.NearestTo(p).distance, left.NearestTo(p).distance, 0.4f);
}

/// From the dome's front to the tip of the breastbone and along the arch of the ribs.
float ToRibs(vec3 p) {
    constexpr float Half = 0.17f;
    static const Sheet apron(
        {{{{-0.8f, 121.2f, 7.0f, Half}, {-0.8f, 122.4f, 8.6f, Half}, {-0.6f, 125.4f, 10.1f, Half}}},
         {{{0.8f, 121.2f, 7.0f, Half}, {0.8f, 122.4f, 8.6f, Half}, {0.6f, 125.4f, 10.1f, Half}}},
         {{{3.0f, 120.8f, 7.0f, Half}, {3.2f, 121.6f, 8.8f, Half}, {3.6f, 124.2f, 10.3f, Half}}},
         {{{5.0f, 119.9f, 6.9f, Half}, {5.2f, 120.2f, 8.8f, Half}, {5.6f, 121.5f, 10.8f, Half}}},
         {{{7.3f, 118.2f, 6.8f, Half}, {7.4f, 118.0f, 8.6f, Half}, {7.6f, 118.5f, 10.2f, Half}}},
         {{{9.2f, 116.7f, 6.4f, Half}, {9.3f, 116.5f, 7.3f, Half}, {9.4f, 116.5f, 8.5f, Half}}},
         {{{10.4f, 115.5f, 5.3f, Half}, {10.5f, 115.5f, 5.6f, Half}, {10.6f, 115.5f, 5.9f, Half}}}},
        18, 8);
    return apron.NearestTo(OnLeft(p), 3).distance;
}

/// In front it ends along the arch of the ribs. Behind, it spans aorta and loin muscles in arches, between
/// which only its legs lead on.
float LowerEnd(vec3 p) {
    const float aside = std::abs(p.x);
    const float arches = mix(116.0f, 113.5f, smoothstep(2.5f, 11.0f, aside)) + 2.8f * Hill(p.x, 0.95f, 1.0f) +
                         0.6f * Hill(aside, 4.8f, 1.2f);
    return mix(arches, 121.0f - 0.058f * p.x * p.x, smoothstep(1.0f, 5.0f, p.z));
}

/// The polygoniser's points lie only nearly on the faces of a thin sheet. Those along its edges stay.
void Settle(Mesh& mesh, const Shape& edge) {
    constexpr float Step = 0.05f;
    for (vec3& point : mesh.points) {
        if (edge(point) > -0.15f)
            continue;
        for (int i = 0; i < 3; ++i) {
            const float height = Below(point), goal = height < 0 ? -HalfThickness : HalfThickness;
            const vec3 out = SlopeOf(Below, point);
            const float steepness = (Below(point + out * Step) - height) / Step;
            point -= out * clamp((height - goal) / max(steepness, 0.3f), -0.1f, 0.1f);
        }
    }
    mesh.SmoothNormals();
}

} // namespace

float BelowDiaphragm(vec3 p) { return Ellipsoid(p - vec3(0, 112.5f, 1.0f), {13.0f, 12.2f, 8.8f}); }

Parts MakeDiaphragm() {
    constexpr float FromSkin = 2.5f, Gap = 0.02f;
    const Bounds bounds{{-15, 106.5f, -10}, {15, 126.5f, 12}};
    const Sampled skin([](vec3 p) { return FigureWithoutArms(p, Sex::Male); }, bounds, 0.6f);
    // Ribs and belly, its lower end and its openings.
    const auto edge = [&](vec3 p) {
        return max(max(skin.Distance(p) + FromSkin, LowerEnd(p) - p.y), -Openings(p));
    };
    const auto sheet = [&](vec3 p) { return Overlap(std::abs(Below(p)) - HalfThickness, edge(p), 0.1f); };
    const struct {
        const char* id;
        Shape shape, edge;
    } pieces[] = {
        {"03330010",
         [&](vec3 p) { return Join(Join(max(sheet(p), Gap - Tendon(p)), Legs(p), 0.35f), ToRibs(p), 0.8f); },
         [&](vec3 p) { return max(max(edge(p), -Tendon(p)), 0.3f - min(Legs(p), ToRibs(p))); }},
        {"03330030", [&](vec3 p) { return max(sheet(p), Tendon(p) + Gap); },
         [&](vec3 p) { return max(edge(p), Tendon(p)); }},
    };
    Parts parts;
    for (const auto& [id, shape, itsEdge] : pieces) {
        Mesh mesh = Polygonise(shape, bounds, 0.2f, 2.5f);
        mesh.DropCrumbs();
        Settle(mesh, itsEdge);
        parts.push_back({std::move(mesh), Tissue::Muscle, id});
    }
    return parts;
}

} // namespace Drawing
