#include "authoring/drawing/body/Larynx.h"

#include "authoring/drawing/shapes/Leaf.h"

namespace Drawing {

namespace {

constexpr Bounds Room{{-2.8f, 145.6f, 1.6f}, {2.8f, 153.6f, 6.4f}};

/// Two plates that meet in front, with a notch above and two horns on each side.
float ThyroidCartilage(vec3 p) {
    const vec3 left = OnLeft(p);
    // Seen from above, the plate runs from the front outwards to the back.
    const vec2 at(left.x, left.z), front(0.05f, 5.25f), back(1.95f, 2.9f);
    const vec2 way = normalize(back - front), out(-way.y, way.x);
    const float along = dot(at - front, way), bulge = 0.28f * std::sin(Pi * Saturate(along / 3.0f));
    const float face = std::abs(dot(at - front, out) - bulge) - 0.11f;
    const float top = 150.3f - 0.85f * std::exp(-along * along * 4.5f) + 0.15f * std::sin(along * 1.6f);
    const float bottom = 147.65f + 0.18f * std::cos(along * 2.4f);
    const float outline = max(max(along - 3.02f, -along - 0.12f), max(p.y - top, bottom - p.y));
    float plate = Plate(outline, face, 0.09f);
    const float prominence = Ellipsoid(p - vec3(0, 149.35f, 5.2f), {0.22f, 0.42f, 0.3f});
    plate = Join(plate, prominence, 0.25f);
    const float above = Rod(left, {1.93f, 150.0f, 2.95f}, {1.98f, 151.3f, 3.3f}, 0.15f, 0.1f);
    const float below = Rod(left, {1.88f, 147.9f, 2.95f}, {1.4f, 147.0f, 3.1f}, 0.15f, 0.11f);
    return Join(plate, min(above, below), 0.2f);
}

/// A signet ring: high behind, low in front.
float CricoidCartilage(vec3 p) {
    const float around = length(vec2(p.x, (p.z - 3.65f) * 0.95f)) - 1.08f;
    const float back = smoothstep(4.3f, 2.9f, p.z);
    const float top = mix(147.2f, 148.45f, back) - 0.2f * std::exp(-p.x * p.x * 8) * back;
    const float height = max(p.y - top, 146.45f + 0.1f * back - p.y);
    return Plate(height, std::abs(around) - 0.14f - 0.04f * back, 0.12f);
}

float ArytenoidCartilage(vec3 p) {
    const float body = Rod(p, {0.55f, 148.65f, 2.75f}, {0.35f, 149.6f, 2.85f}, 0.3f, 0.1f);
    const float towardsFold = Rod(p, {0.5f, 148.6f, 2.9f}, {0.22f, 148.6f, 3.5f}, 0.2f, 0.08f);
    const float aside = Rod(p, {0.6f, 148.6f, 2.75f}, {0.9f, 148.55f, 2.7f}, 0.2f, 0.14f);
    return Join(Join(body, towardsFold, 0.15f), aside, 0.15f);
}

/// From its stalk in the thyroid cartilage's angle up behind the tongue.
vec3 EpiglottisAt(vec2 at) {
    const float across = at.x * 2 - 1;
    const float width =
        0.12f + 1.0f * smoothstep(0.25f, 0.8f, at.y) * std::sqrt(max(1.02f - std::pow(at.y, 6.0f), 0.0f));
    const vec3 middle(0, mix(148.9f, 152.4f, at.y), 4.75f - 0.55f * at.y + 0.35f * std::sin(Pi * at.y));
    const float bent = 0.35f * across * across * at.y;
    return middle + vec3(across * width, -0.2f * across * across * at.y, -bent);
}

/// From the angle of the thyroid cartilage to the arytenoid.
float VocalFold(vec3 p) {
    const float fold = Rod(p, {0.06f, 148.6f, 4.9f}, {0.24f, 148.6f, 3.5f}, 0.1f, 0.12f);
    const float outwards = Rod(p, {0.35f, 148.25f, 4.6f}, {0.6f, 148.25f, 3.5f}, 0.16f, 0.2f);
    return Join(fold, outwards, 0.35f);
}

/// Between the hyoid bone's horns and the upper edge of the thyroid cartilage.
vec3 HyoidMembrane(vec2 at) {
    const float angle = (at.x * 2 - 1) * 2.0f, side = std::sin(angle * 0.5f) / std::sin(1.0f);
    const vec3 below(1.88f * side, 150.1f - 0.7f * std::exp(-9 * side * side),
                     5.0f - 2.0f * std::pow(std::abs(side), 1.2f));
    const vec3 above(1.9f * side, 151.1f, 6.1f - 2.7f * std::pow(std::abs(side), 1.4f));
    return mix(below, above, at.y);
}

vec3 CricoidMembrane(vec2 at) {
    const float angle = (at.x * 2 - 1) * 0.95f;
    const vec3 below(1.08f * std::sin(angle), 147.1f, 3.65f + 1.13f * std::cos(angle));
    const vec3 above(0.75f * std::sin(angle), 147.9f, 4.2f + 0.9f * std::cos(angle));
    return mix(below, above, at.y);
}

} // namespace

float LarynxSurface(vec3 p) {
    const float plates = min(ThyroidCartilage(p), CricoidCartilage(p));
    return min(plates, Ellipsoid(p - vec3(0, 148.6f, 3.9f), {1.6f, 2.4f, 1.3f}));
}

Parts MakeLarynx(float cell) {
    const auto draw = [&](float (*shape)(vec3), const char* id) {
        Mesh mesh = Polygonise(shape, Room, cell * 0.45f, 2.0f);
        mesh.DropCrumbs();
        mesh.Polish(1);
        return Part{std::move(mesh), Tissue::Cartilage, id};
    };
    Parts parts{draw(ThyroidCartilage, "09230010"),
                draw(CricoidCartilage, "09230020"),
                {Leaf(EpiglottisAt, 0.16f, 12, 16), Tissue::Cartilage, "09230030"},
                {Leaf(HyoidMembrane, 0.08f, 18, 4), Tissue::Ligament, "09230040"},
                {Leaf(CricoidMembrane, 0.1f, 8, 3), Tissue::Ligament, "09230050"}};
    AppendPair(parts, draw(ArytenoidCartilage, "09220010"));
    AppendPair(parts, draw(VocalFold, "09220020"));
    return parts;
}

} // namespace Drawing
