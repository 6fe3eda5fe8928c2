#include "authoring/drawing/body/LowerBrain.h"

#include "authoring/drawing/body/DeepBrain.h"
#include "authoring/drawing/body/Hemisphere.h"
#include "authoring/drawing/body/Skull.h"

#include <glm/gtc/matrix_transform.hpp>

namespace Drawing {

namespace {

/// Flat cuts part the three pieces of the stem from each other.
constexpr float MidbrainToPons = -3.0f, PonsToMedulla = -4.78f, MedullaToCord = -7.0f;

/// How far below a cut that leans forward, as the stem does.
float BelowCut(vec3 p, float height) { return p.y - height + 0.25f * (p.z + 1.5f); }

float MidbrainShape(vec3 p) {
    const vec3 left = OnLeft(p);
    const float core = Ellipsoid(p - vec3(0, -2.3f, -1.25f), {1.05f, 1.6f, 0.85f});
    // The peduncles run apart as they rise, with a pit between them.
    const float peduncle = Ellipsoid(TurnZ(left - vec3(0.80f, -2.25f, -0.35f), 17), {0.48f, 1.5f, 0.55f});
    const float hills = min(Ellipsoid(left - vec3(0.36f, -1.75f, -2.02f), {0.34f, 0.29f, 0.26f}),
                            Ellipsoid(left - vec3(0.35f, -2.42f, -2.18f), {0.30f, 0.26f, 0.26f}));
    return Join(Join(core, peduncle, 0.15f), hills, 0.10f);
}

float PonsShape(vec3 p) {
    const vec3 left = OnLeft(p);
    const float fibres = 0.022f * std::cos((left.y + 0.16f * left.x * left.x) * 17);
    const float belly = Ellipsoid(p - vec3(0, -3.88f, -0.95f), {1.62f, 1.02f, 1.02f}) + fibres;
    const float basilar = Ellipsoid(p - vec3(0, -3.9f, 0.22f), {0.17f, 1.2f, 0.22f}); // groove of the artery
    const float back = Ellipsoid(p - vec3(0, -3.9f, -1.75f), {1.05f, 1.7f, 0.75f});
    // The middle peduncles lead to the cerebellum, the upper ones run below the midbrain's hills.
    const float middle = Rod(left, {1.05f, -3.85f, -1.15f}, {2.05f, -4.15f, -2.75f}, 0.62f, 0.50f);
    const float upper = Rod(left, {0.46f, -2.85f, -2.0f}, {0.80f, -3.75f, -2.85f}, 0.26f, 0.30f);
    const float all = Join(Join(Carve(belly, basilar, 0.15f), back, 0.2f), Join(middle, upper, 0.3f), 0.6f);
    const float towardsCerebellum = dot(left, normalize(vec3(0.35f, 0.25f, -1))); // where the peduncles end
    return Overlap(all, towardsCerebellum - 1.85f, 0.06f);
}

float MedullaShape(vec3 p) {
    const vec3 left = OnLeft(p);
    static const Curve core{{{0, -4.4f, -1.85f, 0.78f},
                             {0, -5.2f, -2.25f, 0.69f},
                             {0, -6.1f, -3.00f, 0.56f},
                             {0, -7.2f, -3.75f, 0.50f}}};
    const float pyramid = Rod(left, {0.24f, -4.6f, -1.12f}, {0.15f, -6.35f, -2.48f}, 0.27f, 0.15f);
    const float olive = Ellipsoid(TurnX(left - vec3(0.58f, -5.35f, -1.88f), 28), {0.20f, 0.50f, 0.24f});
    const float tubercle = Rod(left, {0.26f, -5.75f, -3.25f}, {0.18f, -7.0f, -3.95f}, 0.20f, 0.14f);
    const float split = Rod(p, {0, -4.6f, -0.95f}, {0, -6.9f, -2.90f}, 0.10f); // between the pyramids
    float medulla = Join(Around(p, core, 12), pyramid, 0.05f);
    medulla = Join(Join(medulla, olive, 0.07f), tubercle, 0.12f);
    return Carve(medulla, split, 0.08f);
}

float Midbrain(vec3 p) {
    const float cut = max(-BelowCut(p, MidbrainToPons), p.y + 1.25f);
    return max(max(MidbrainShape(p), cut), 0.02f - Ventricles(p));
}

float Pons(vec3 p) {
    const float cut = max(BelowCut(p, MidbrainToPons) + 0.01f, -BelowCut(p, PonsToMedulla));
    const float upperPeduncle = Rod(OnLeft(p), {0.50f, -2.95f, -2.15f}, {0.95f, -3.75f, -2.95f}, 0.3f);
    return max(max(PonsShape(p), min(cut, upperPeduncle)), 0.02f - Ventricles(p));
}

float Medulla(vec3 p) {
    const float cut = max(BelowCut(p, PonsToMedulla) + 0.01f, MedullaToCord - p.y);
    return max(max(MedullaShape(p), cut), 0.02f - Ventricles(p));
}

/// As if its folds were filled. It lies below the tentorium and behind the stem.
float CerebellumHull(vec3 left) {
    const float half = Ellipsoid(TurnY(left - vec3(2.35f, -3.95f, -4.55f), 14), {2.75f, 2.05f, 2.55f});
    const float worm = Ellipsoid(left - vec3(0, -3.85f, -4.60f), {1.0f, 2.0f, 2.35f});
    const float tonsil = Ellipsoid(left - vec3(0.95f, -5.55f, -3.75f), {0.55f, 0.50f, 0.75f});
    const float below = left.y - HeightOfTentorium(left) + 0.14f;
    const float all = Overlap(Join(Join(half, worm, 0.5f), tonsil, 0.12f), below, 0.5f);
    const float notch = Rod(left, {0, -3.6f, -7.6f}, {0, -6.0f, -5.9f}, 0.28f); // behind, for the falx
    const float behindEar = Carve(Carve(all, notch, 0.4f), PetrousBone(left), 0.4f);
    return Overlap(behindEar, Braincase(left) + 0.65f, 0.4f);
}

/// Its folds run side by side from one side to the other, around the place where the stalks enter.
float Folia(vec3 left) {
    const vec3 from = left - vec3(0, -4.15f, -2.6f);
    const float around = std::atan2(from.y, -from.z + 0.25f * left.x);
    const float fold = std::abs(std::sin(around * 19 + 0.3f * std::sin(left.x * 1.9f)));
    const float fissure = (around + 0.06f) * 9; // the horizontal one is the deepest
    return 0.13f * (1 - fold) * (1 - fold) + 0.30f * std::exp(-fissure * fissure);
}

float Cerebellum(vec3 left) {
    const float hull = CerebellumHull(left);
    if (std::abs(hull) > 0.8f)
        return hull;
    const float stalk = min(PonsShape(left), MedullaShape(left));
    return max(hull + Folia(left), 0.02f - min(stalk, Ventricles(left)));
}

constexpr float HalfWorm = 0.55f;

float CerebellumHalf(vec3 left) { return Overlap(Cerebellum(left), HalfWorm + 0.03f - left.x, 0.12f); }

float Vermis(vec3 p) { return Overlap(Cerebellum(OnLeft(p)) + 0.04f, std::abs(p.x) - HalfWorm, 0.15f); }

/// Seen from the side, the worm's white matter is a tree, with a bough for each lobule and a twig for each
/// fold.
vec4 TreeOfLife(vec3 p) {
    constexpr vec3 Bark(0.66f, 0.46f, 0.40f);
    const vec2 from(-p.z - 3.0f, p.y + 4.0f); // backwards and up from its stem
    const float away = length(from), depth = -CerebellumHull(OnLeft(p));
    float toWhite = away - 0.42f;
    const auto grow = [&](float angle, float start, float thickness) {
        const vec2 towards(std::cos(angle), std::sin(angle));
        const float along = dot(from, towards), aside = std::abs(from.x * towards.y - from.y * towards.x);
        toWhite =
            min(toWhite, max(aside - thickness * (1 - 0.13f * along), max(start - along, 0.17f - depth)));
    };
    for (int bough = 0; bough < 7; ++bough) {
        const float angle = mix(-1.9f, 1.95f, float(bough) / 6);
        grow(angle, 0, 0.085f);
        grow(angle + 0.13f, 1.15f, 0.035f);
        grow(angle - 0.13f, 1.15f, 0.035f);
        grow(angle + 0.25f, 1.5f, 0.028f);
        grow(angle - 0.25f, 1.5f, 0.028f);
    }
    return vec4(Bark, 0.62f * smoothstep(HalfWorm - 0.14f, HalfWorm - 0.06f, std::abs(p.x)) *
                          smoothstep(0.0f, 0.06f, toWhite));
}

} // namespace

float LowerBrain(vec3 p) {
    const vec3 left = OnLeft(p);
    return min(CerebellumHull(left), min(MidbrainShape(p), min(PonsShape(p), MedullaShape(p))));
}

Parts MakeLowerBrain(float cell) {
    const mat4 head = glm::translate(mat4(1), HeadAt);
    const auto draw = [&](float (*shape)(vec3), const Bounds& bounds, float ownCell, const char* id) {
        Mesh mesh = Polygonise(shape, bounds, min(cell, ownCell), 2.0f);
        mesh.DropCrumbs();
        return Part{mesh.Transformed(head), Tissue::Brain, id};
    };
    Parts parts = {
        draw(Midbrain, {{-1.7f, -3.6f, -2.7f}, {1.7f, -1.1f, 0.5f}}, 0.10f, "07130210"),
        draw(Pons, {{-2.9f, -5.3f, -3.5f}, {2.9f, -2.5f, 0.4f}}, 0.10f, "07130220"),
        draw(Medulla, {{-1.2f, -7.2f, -4.5f}, {1.2f, -4.2f, -0.5f}}, 0.09f, "07130230"),
        draw(Vermis, {{-0.8f, -6.4f, -7.5f}, {0.8f, -1.6f, -1.6f}}, 0.09f, "07130240"),
    };
    Paint(parts.back(), [](vec3 p) { return TreeOfLife(p - HeadAt); });
    AppendPair(parts, draw(CerebellumHalf, {{0.3f, -6.6f, -7.9f}, {5.8f, -1.6f, -1}}, 0.09f, "07120410"));
    return parts;
}

} // namespace Drawing
