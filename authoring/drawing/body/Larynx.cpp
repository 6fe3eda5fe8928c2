#include "authoring/drawing/body/Larynx.h"

#include "authoring/drawing/body/SkullBones.h"
#include "authoring/drawing/shapes/Leaf.h"

namespace Drawing {

namespace {

constexpr Bounds Room{{-2.8f, 145.6f, 1.6f}, {2.8f, 153.6f, 6.4f}};

/// Two plates that meet in front, with a notch above and two horns on each side.
float ThyroidCartilage(vec3 p) {
    const vec3 left = OnLeft(p);
    // Seen from above, the plate runs from the front outwards to the back; below, it is narrower and further
    // back.
    const float up = Saturate((p.y - 147.6f) / 2.2f), rounded = std::sqrt(left.x * left.x + 0.05f);
    const vec2 at(rounded, left.z), front(0.05f, 4.88f + 0.50f * up), back(1.66f + 0.28f * up, 2.9f);
    const vec2 way = normalize(back - front), out(-way.y, way.x);
    const float along = dot(at - front, way), bulge = 0.42f * std::sin(Pi * Saturate(along / 3.0f));
    // From behind the upper horn down to the front of the lower edge runs a low ridge.
    const float toLine = p.y - mix(148.0f, 150.0f, Saturate((along - 1.2f) / 1.6f));
    const float ridge = 0.07f * Hill(toLine, 0, 0.32f) * smoothstep(0.9f, 1.4f, along);
    const float swelling =
        0.10f * std::sin(Pi * Saturate((p.y - 147.4f) / 2.9f)) * smoothstep(0.2f, 1.2f, along);
    const float aside = dot(at - front, out) - bulge - swelling;
    const float top = 150.1f - 1.0f * std::exp(-along * along * 5.5f) + 0.24f * std::sin(along * 1.5f);
    const float bottom = 147.6f + 0.12f * std::cos(along * 2.3f) - 0.16f * Hill(along, 1.7f, 0.45f);
    const float outline = Overlap(max(along - 2.95f + 0.12f * std::sin((p.y - 147.6f) * 1.2f), -along - 0.3f),
                                  max(p.y - top, bottom - p.y), 0.9f);
    const float rim = 0.055f * Hill(outline, -0.1f, 0.2f); // the edges are rolled
    const float face = std::abs(aside - ridge / 2) - 0.10f - ridge / 2 - rim;
    float plate = Plate(outline, face, 0.12f);
    const float above = Rod(left, {1.90f, 149.5f, 3.0f}, {1.96f, 151.3f, 3.25f}, 0.13f, 0.09f);
    const float below = Rod(left, {1.68f, 148.3f, 3.0f}, {1.28f, 147.0f, 3.1f}, 0.13f, 0.11f);
    return Join(plate, min(above, below), 0.5f);
}

/// A signet ring: high behind, low in front.
float CricoidCartilage(vec3 p) {
    const float back = smoothstep(4.9f, 2.5f, p.z), behind = smoothstep(3.2f, 2.7f, p.z);
    const float up = Saturate((p.y - 146.4f) / 2.1f);
    const float around =
        length(vec2(p.x * (1 + 0.06f * back + 0.20f * up * up * back), (p.z - 3.65f) * 0.95f)) - 1.08f;
    const float top = mix(146.95f, 148.55f, back) - 0.14f * std::exp(-p.x * p.x * 8) * behind -
                      0.5f * smoothstep(0.5f, 1.05f, std::abs(p.x)) * behind;
    const float height = max(p.y - top, 146.35f + 0.04f * std::cos(3 * p.x) * (1 - back) - p.y);
    // A ridge runs down the middle of the seal, with a hollow on both sides.
    const float ridge = (0.09f * Hill(p.x, 0, 0.2f) - 0.08f * Hill(std::abs(p.x), 0.45f, 0.26f)) * behind;
    const float rim = 0.05f * Hill(height, -0.1f, 0.16f);
    return Plate(height, std::abs(around - ridge / 2) - 0.13f - 0.05f * back - rim - ridge / 2, 0.14f);
}

float ArytenoidCartilage(vec3 p) {
    const float body = Rod(p, {0.55f, 148.65f, 2.75f}, {0.35f, 149.55f, 2.8f}, 0.34f, 0.12f);
    const float towardsFold = Rod(p, {0.5f, 148.6f, 2.9f}, {0.22f, 148.6f, 3.5f}, 0.2f, 0.08f);
    const float aside = Rod(p, {0.6f, 148.6f, 2.75f}, {0.9f, 148.55f, 2.7f}, 0.2f, 0.14f);
    return Join(Join(body, towardsFold, 0.15f), aside, 0.15f);
}

/// From its stalk in the thyroid cartilage's angle up behind the tongue.
vec3 EpiglottisAt(vec2 at) {
    const float across = at.x * 2 - 1;
    const float toTop = max(at.y - 0.66f, 0.0f) / 0.345f;
    const float width = 0.10f + 1.0f * smoothstep(0.1f, 0.72f, at.y) * std::sqrt(1 - toTop * toTop);
    const vec3 middle(0, mix(148.9f, 152.4f, at.y), 4.75f - 0.55f * at.y + 0.35f * std::sin(Pi * at.y));
    const float aside = across * width, bent = aside * aside * at.y;
    return middle + vec3(aside, -0.17f * bent, -0.29f * bent);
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
    const vec3 below(1.88f * side, 150.05f - 0.85f * std::exp(-8 * side * side),
                     5.15f - 2.15f * std::pow(std::abs(side), 1.6f));
    const vec3 horn = HyoidAt(std::abs(side)); // the edge lies within the bone
    const vec3 above(side < 0 ? -horn.x : horn.x, horn.y, horn.z);
    const float hollow = 0.22f * std::sin(Pi * at.y) * (1 - 0.5f * side * side);
    // Behind the cartilage it rises steeply, then leans to the front.
    const vec3 place = mix(below, above, at.y);
    return {place.x, place.y, mix(below.z, above.z, std::pow(at.y, 1.7f)) - hollow};
}

vec3 CricoidMembrane(vec2 at) {
    const float angle = (at.x * 2 - 1) * 0.95f;
    const vec3 below(1.08f * std::sin(angle), 146.85f + 0.35f * angle * angle,
                     3.65f + 1.13f * std::cos(angle));
    const vec3 above(0.75f * std::sin(angle), 147.9f, 3.98f + 0.9f * std::cos(angle));
    return mix(below, above, at.y);
}

} // namespace

float LarynxSurface(vec3 p) {
    const float plates = min(ThyroidCartilage(p), CricoidCartilage(p));
    return min(plates, Ellipsoid(p - vec3(0, 148.6f, 3.9f), {1.6f, 2.4f, 1.3f}));
}

Parts MakeLarynx(float cell) {
    const auto draw = [&](float (*shape)(vec3), const char* id) {
        Mesh mesh = Polygonise(shape, Room, cell * 0.4f, 2.0f);
        mesh.DropCrumbs();
        mesh.Polish(3);
        return Part{std::move(mesh), Tissue::Cartilage, id};
    };
    Parts parts{draw(ThyroidCartilage, "09230010"),
                draw(CricoidCartilage, "09230020"),
                {Leaf(EpiglottisAt, 0.17f, 14, 24), Tissue::Cartilage, "09230030"},
                {Leaf(HyoidMembrane, 0.08f, 24, 8), Tissue::Ligament, "09230040"},
                {Leaf(CricoidMembrane, 0.1f, 8, 3), Tissue::Ligament, "09230050"}};
    AppendPair(parts, draw(ArytenoidCartilage, "09220010"));
    AppendPair(parts, draw(VocalFold, "09220020"));
    return parts;
}

} // namespace Drawing
