#include "authoring/drawing/body/LowerBrain.h"

#include "authoring/drawing/body/DeepBrain.h"
#include "authoring/drawing/body/Hemisphere.h"
#include "authoring/drawing/body/Skull.h"

#include <glm/gtc/matrix_transform.hpp>

namespace Drawing {

namespace {

/// Flat cuts part the three pieces of the stem from each other.
constexpr float MidbrainToPons = -2.75f, PonsToMedulla = -4.78f, MedullaToCord = -7.0f;

/// How far below a cut that leans forward, as the stem does.
float BelowCut(vec3 p, float height) { return p.y - height + 0.25f * (p.z + 1.5f); }

float MidbrainShape(vec3 p) {
    const vec3 left = OnLeft(p);
    const float core = Rod(p, {0, -3.2f, -1.68f}, {0, -1.0f, -1.42f}, 0.72f, 0.76f);
    // The peduncles come out of the pons as round columns. They run apart and widen as they rise to the
    // thalami, with a pit between them.
    static const Wire peduncle(Curve{{{0.50f, -3.50f, -0.98f, 0.44f},
                                      {0.68f, -2.40f, -0.78f, 0.46f},
                                      {0.84f, -1.60f, -0.62f, 0.52f},
                                      {0.93f, -1.10f, -0.52f, 0.56f}}},
                               10);
    const float upperHill = Ellipsoid(left - vec3(0.40f, -1.62f, -2.02f), {0.37f, 0.31f, 0.30f});
    const float lowerHill = Ellipsoid(left - vec3(0.36f, -2.33f, -2.20f), {0.32f, 0.28f, 0.29f});
    // From the hills ridges lead to the geniculate bodies of the thalamus.
    const float arms = min(Rod(left, {0.50f, -1.50f, -1.95f}, {1.12f, -1.42f, -1.85f}, 0.14f, 0.12f),
                           Rod(left, {0.50f, -2.20f, -2.15f}, {1.20f, -1.60f, -1.55f}, 0.14f, 0.12f));
    return Join(min(upperHill, lowerHill), Join(Join(core, peduncle.Distance(left), 0.25f), arms, 0.3f),
                0.08f);
}

/// The floor of the fourth ventricle lies on it.
float BackOfPons(vec3 p) { return Ellipsoid(p - vec3(0, -3.9f, -1.75f), {1.05f, 1.7f, 0.75f}); }

/// From the medulla beside the ventricle's floor into the cerebellum.
float LowerPeduncle(vec3 left) {
    constexpr vec3 Bend(0.74f, -4.70f, -2.36f);
    return min(Rod(left, {0.58f, -5.35f, -2.80f}, Bend, 0.16f, 0.2f),
               Rod(left, Bend, {1.25f, -4.05f, -2.60f}, 0.2f));
}

float PonsShape(vec3 p) {
    const vec3 left = OnLeft(p);
    const float belly = Ellipsoid(p - vec3(0, -3.88f, -0.95f), {1.62f, 1.02f, 1.02f});
    const float basilar = Ellipsoid(p - vec3(0, -3.9f, 0.22f), {0.17f, 1.2f, 0.22f}); // groove of the artery
    // The middle peduncles lead to the cerebellum, the upper ones run below the midbrain's hills.
    const float middle = Rod(left, {1.05f, -3.85f, -1.15f}, {2.05f, -4.15f, -2.75f}, 0.62f, 0.50f);
    const float upper = Rod(left, {0.46f, -2.85f, -2.0f}, {0.80f, -3.75f, -2.85f}, 0.26f, 0.30f);
    const float stalks = Join(middle, min(upper, LowerPeduncle(left)), 0.12f);
    const float all = Join(Join(Carve(belly, basilar, 0.15f), BackOfPons(p), 0.2f), stalks, 0.35f);
    const float towardsCerebellum = dot(left, normalize(vec3(0.35f, 0.25f, -1))); // where the peduncles end
    return Overlap(all, towardsCerebellum - 1.85f, 0.06f);
}

/// Both go over into each other without an edge.
float UpperStem(vec3 p) { return Join(MidbrainShape(p), PonsShape(p), 0.3f); }

float MedullaShape(vec3 p) {
    const vec3 left = OnLeft(p);
    static const Wire core(Curve{{{0, -4.4f, -1.90f, 0.80f},
                                  {0, -5.2f, -2.36f, 0.72f},
                                  {0, -5.9f, -2.95f, 0.59f},
                                  {0, -6.5f, -3.38f, 0.53f},
                                  {0, -7.2f, -3.56f, 0.50f}}}, // upright, as the spinal cord goes on
                           14);
    // The pyramids become narrower where their fibres cross; the olives stand beside them.
    static const Wire pyramid(Curve{{{0.30f, -4.50f, -1.22f, 0.30f},
                                     {0.29f, -5.15f, -1.68f, 0.30f},
                                     {0.22f, -5.90f, -2.40f, 0.24f},
                                     {0.15f, -6.50f, -2.96f, 0.18f},
                                     {0.11f, -7.20f, -3.28f, 0.12f}}},
                              9);
    const float olive = Ellipsoid(TurnX(left - vec3(0.66f, -5.30f, -2.05f), -35), {0.25f, 0.66f, 0.29f});
    const float cuneate = Rod(left, {0.42f, -5.55f, -3.0f}, {0.22f, -7.2f, -3.74f}, 0.22f, 0.13f);
    const float gracile = Rod(left, {0.15f, -5.80f, -3.28f}, {0.08f, -7.2f, -3.82f}, 0.17f, 0.10f);
    const float split = Rod(p, {0, -4.6f, -0.90f}, {0, -6.25f, -2.38f}, 0.07f); // between the pyramids
    float medulla = Join(core.Distance(p), pyramid.Distance(left), 0.05f);
    medulla = Join(Join(medulla, olive, 0.08f), min(cuneate, gracile), 0.06f);
    return Carve(medulla, split, 0.06f);
}

float Midbrain(vec3 p) {
    // In the middle it ends where the third ventricle begins, beside that below the thalami.
    const float belowVentricle = p.y + 1.18f + 0.50f * (p.z + 1.7f);
    const float belowThalami = p.y + 1.25f;
    const float top =
        max(mix(belowVentricle, belowThalami, smoothstep(0.25f, 0.6f, std::abs(p.x))), belowThalami);
    constexpr float Within = 0.06f; // the thalami
    return max(max(Overlap(UpperStem(p), top, 0.15f), MidbrainToPons - p.y),
               max(0.02f - Ventricles(p), -Within - DeepNuclei(OnLeft(p))));
}

float Pons(vec3 p) {
    // Its ends stick in the midbrain and in the medulla, so that no edge shows.
    const float within = max(max(p.y - MidbrainToPons, -BelowCut(p, PonsToMedulla)), 0.0f);
    const float cut = within - 0.15f;
    const float upperPeduncle = Rod(OnLeft(p), {0.50f, -2.95f, -2.15f}, {0.95f, -3.75f, -2.95f}, 0.3f);
    return max(min(max(UpperStem(p) + 0.5f * within, cut), max(PonsShape(p), upperPeduncle)),
               0.02f - Ventricles(p));
}

/// The lower triangle of the fourth ventricle's floor: level with the pons above, it comes to a point where
/// the medulla closes behind.
float LowerFossa(vec3 p) {
    constexpr float Top = -4.55f, Point = -5.95f;
    const float down = (Top - p.y) / (Top - Point);
    const float behind = 0.74f * (p.z - mix(-2.38f, -3.60f, down));
    return Overlap(behind, 0.9f * (std::abs(p.x) - 0.80f * (1 - down)), 0.1f);
}

float Medulla(vec3 p) {
    const float cut = max(BelowCut(p, PonsToMedulla) + 0.01f, MedullaToCord - p.y);
    const float open = Carve(Join(MedullaShape(p), BackOfPons(p), 0.15f), LowerFossa(p), 0.08f);
    return max(max(Join(open, LowerPeduncle(OnLeft(p)), 0.15f), cut), 0.02f - Ventricles(p));
}

/// A lobule of the cerebellum that hangs beside the medulla.
float Tonsil(vec3 left) { return Ellipsoid(left - vec3(0.95f, -5.55f, -4.0f), {0.60f, 0.62f, 0.92f}); }

/// As if its folds were filled. It lies below the tentorium and behind the stem.
float CerebellumHull(vec3 left) {
    const float half = Ellipsoid(TurnY(left - vec3(2.35f, -3.95f, -4.55f), 14), {2.75f, 2.05f, 2.55f});
    const float worm = Ellipsoid(left - vec3(0, -3.85f, -4.60f), {1.0f, 2.0f, 2.35f});
    const float below = left.y - HeightOfTentorium(left) + 0.14f;
    const float all = Overlap(Join(Join(half, worm, 0.5f), Tonsil(left), 0.05f), below, 0.5f);
    const float notch = Rod(left, {0, -3.6f, -7.6f}, {0, -6.0f, -5.9f}, 0.28f); // behind, for the falx
    const float behindEar = Carve(Carve(all, notch, 0.4f), PetrousBone(left), 0.4f);
    return Overlap(behindEar, Braincase(left) + 0.65f, 0.4f);
}

/// Its folds run side by side from one side to the other, and bend forward as the fissures between its lobes
/// do.
float Folia(vec3 left) {
    const vec3 from = left - vec3(0, -4.10f, -3.55f);
    const vec2 side(0.30f * left.x - from.z, from.y);
    const float around = std::atan2(side.y, side.x);
    const float fold = std::abs(std::sin(around * 17 + 0.3f * std::sin(left.x * 1.9f)));
    float fissures = 0;
    for (const float fissure : {1.15f, -0.05f, -0.95f, -1.75f}) // the second is the horizontal one
        fissures = max(fissures, Hill(around, fissure, 0.05f));
    const float faded = smoothstep(0.5f, 1.3f, length(side)); // where the stalks enter
    const float besideTonsil = 0.14f * Hill(Tonsil(left), 0.03f, 0.06f);
    return max((0.11f * (1 - fold) * (1 - fold) + 0.16f * fissures) * faded, besideTonsil);
}

/// Without what grows into it.
float BesideStem(float cerebellum, vec3 left) {
    return max(cerebellum, 0.02f - min(min(PonsShape(left), MedullaShape(left)), Ventricles(left)));
}

constexpr float HalfWorm = 0.55f;

float CerebellumHalf(vec3 left) {
    const float hull = CerebellumHull(left);
    if (hull > 0.8f)
        return hull;
    return Overlap(BesideStem(hull + Folia(left), left), HalfWorm - 0.06f - left.x, 0.02f);
}

/// Cut in the middle, the worm shows the tree that its white matter is: a bough for each lobule, and twigs
/// for their folds. Between them are clefts.
float Vermis(vec3 p) {
    constexpr float Lobules[] = {128, 102, 78, 48, 18, -10, -38, -66, -96, -130}; // from the back upwards
    const vec3 left = OnLeft(p);
    const float hull = CerebellumHull(left);
    if (hull > 0.8f)
        return hull;
    const vec2 from(-p.z - 3.05f, p.y + 4.05f); // the tree's stem
    const float away = length(from), toSurface = away / max(away - hull, 0.1f);
    const float angle = glm::degrees(std::atan2(from.y, from.x)) + 4 * std::sin(away * 3);
    float worm = hull;
    const auto cleave = [&](float at, float start, float halfWidth) {
        const float aside = glm::radians(std::abs(angle - at)) * away;
        worm = max(worm, min(halfWidth - aside, (toSurface - start) * away));
    };
    for (std::size_t i = 0; i < std::size(Lobules); ++i) {
        cleave(Lobules[i], 0.42f, 0.045f);
        if (i > 0) {
            const float middle = (Lobules[i - 1] + Lobules[i]) / 2,
                        quarter = (Lobules[i - 1] - Lobules[i]) / 4;
            cleave(middle, 0.66f, 0.035f);
            cleave(middle - quarter, 0.84f, 0.03f);
            cleave(middle + quarter, 0.84f, 0.03f);
        }
    }
    return Overlap(BesideStem(worm, left), left.x - HalfWorm, 0.03f);
}

} // namespace

float LowerBrain(vec3 p) {
    const vec3 left = OnLeft(p);
    return min(CerebellumHull(left), min(MidbrainShape(p), min(PonsShape(p), MedullaShape(p))));
}

Parts MakeLowerBrain(float cell) {
    const mat4 head = glm::translate(mat4(1), HeadAt);
    const auto draw = [&](float (*shape)(vec3), const Bounds& bounds, float ownCell, const char* id) {
        Mesh mesh = Polygonise(shape, bounds, min(cell, ownCell), 5.0f);
        mesh.DropCrumbs();
        return Part{mesh.Transformed(head), Tissue::Brain, id};
    };
    Parts parts = {
        draw(Midbrain, {{-1.9f, -2.9f, -2.7f}, {1.9f, -0.8f, 0.5f}}, 0.07f, "07130210"),
        draw(Pons, {{-2.9f, -5.3f, -3.5f}, {2.9f, -2.5f, 0.4f}}, 0.07f, "07130220"),
        draw(Medulla, {{-1.2f, -7.2f, -4.5f}, {1.2f, -4.2f, -0.5f}}, 0.07f, "07130230"),
        draw(Vermis, {{-0.8f, -6.4f, -7.5f}, {0.8f, -1.6f, -1.6f}}, 0.045f, "07130240"),
    };
    AppendPair(parts, draw(CerebellumHalf, {{0.3f, -6.6f, -7.9f}, {5.8f, -1.6f, -1}}, 0.07f, "07120410"));
    return parts;
}

} // namespace Drawing
