#include "authoring/drawing/body/Larynx.h"

#include "authoring/drawing/body/SkullBones.h"
#include "authoring/drawing/shapes/Leaf.h"

namespace Drawing {

namespace {

constexpr Bounds Room{{-2.8f, 145.6f, 1.6f}, {2.8f, 153.6f, 6.4f}};

/// One plate with its two horns, unrolled: from the front to the back, and upwards.
const std::vector<vec2> PlateOutline =
    Rounded({{-0.4f, 148.95f}, {0.04f, 148.95f}, {0.34f, 149.75f}, {0.9f, 150.28f},  {1.7f, 150.22f},
             {2.35f, 149.95f}, {2.56f, 150.4f},  {2.68f, 151.5f},  {2.78f, 151.5f},  {2.88f, 150.2f},
             {2.84f, 149.2f},  {2.66f, 148.2f},  {2.60f, 147.5f},  {2.56f, 146.95f}, {2.34f, 146.95f},
             {2.26f, 147.55f}, {2.0f, 147.85f},  {1.6f, 147.62f},  {0.9f, 147.70f},  {0.05f, 147.66f},
             {-0.4f, 147.66f}, {-0.4f, 148.95f}});

/// Two flat plates that meet in front like a ship's bow, which juts out below a deep notch.
float ThyroidCartilage(vec3 p) {
    // Seen from above, the plate runs from the front outwards to the back. Below it is narrower, and its
    // horns reach in to the sides of the ring.
    const float up = smoothstep(147.2f, 150.0f, p.y), rounded = std::sqrt(p.x * p.x + 0.025f);
    const vec2 at(rounded, p.z), front(0.0f, 4.90f + 0.62f * smoothstep(147.4f, 149.3f, p.y));
    const vec2 back(1.66f + 0.32f * up - 0.74f * smoothstep(148.0f, 146.8f, p.y), 2.9f);
    const vec2 way = normalize(back - front), out(-way.y, way.x);
    const float along = dot(at - front, way);
    const float bulge =
        0.24f * std::sin(Pi * Saturate((along - 0.5f) / 2.4f)) - 0.03f * Hill(along, 0.6f, 0.35f);
    const float outline = Polygon({along, p.y}, PlateOutline);
    // Behind the upper corner begins the line to which muscles hold; it runs down to the front, from knob to
    // knob.
    const vec2 from(2.25f, 149.7f), line = vec2(1.5f, 147.95f) - from, apart = vec2(along, p.y) - from;
    const float passed = Saturate(dot(apart, line) / dot(line, line));
    const float toLine = length(apart - line * passed), knobs = std::abs(2 * passed - 1);
    const float ridge = (0.07f + 0.06f * knobs * knobs) * Hill(toLine, 0, 0.15f);
    const float thick = 0.095f + 0.07f * smoothstep(2.2f, 2.65f, along) + 0.04f * Hill(outline, 0, 0.2f) -
                        0.07f * smoothstep(150.2f, 151.3f, p.y) - 0.06f * smoothstep(147.7f, 147.0f, p.y);
    const float aside = dot(at - front, out) - bulge;
    return Plate(outline, std::abs(aside - ridge / 2) - thick - ridge / 2, 0.095f);
}

/// A signet ring: high behind, low in front.
float CricoidCartilage(vec3 p) {
    const vec2 from(p.x, (p.z - 3.65f) * 0.95f);
    const float towardsBack = 0.5f - 0.5f * from.y / max(length(from), 0.01f);
    const float seal = smoothstep(0.42f, 0.95f, towardsBack), up = Saturate((p.y - 146.4f) / 2.1f);
    const float around = length(from) - 1.10f + 0.24f * up * up * seal;
    // From the front on the upper edge sweeps up to the shoulders of the seal, which carry the arytenoid
    // cartilages.
    const float rise = smoothstep(0.04f, 0.93f, towardsBack);
    const float top = 146.86f + 1.67f * rise - 0.10f * Hill(p.x, 0, 0.3f) * seal;
    const float bottom = 146.30f + 0.10f * Hill(towardsBack, 0.4f, 0.25f);
    const float behind = smoothstep(0.55f, 1.0f, towardsBack);
    const float within = smoothstep(0.1f, 0.45f, min(top - p.y, p.y - bottom));
    const float relief =
        (0.11f * Hill(p.x, 0, 0.13f) - 0.12f * Hill(std::abs(p.x), 0.48f, 0.32f)) * behind * within;
    const float thick = mix(0.15f, 0.21f, seal);
    const float ring =
        Plate(max(p.y - top, bottom - p.y), max(around - thick - relief, -around - thick), 0.15f);
    // The lower horns of the thyroid cartilage turn on a knob at each side.
    return Join(ring, Ellipsoid(OnLeft(p) - vec3(1.06f, 147.12f, 2.85f), {0.14f, 0.2f, 0.2f}), 0.15f);
}

/// A pyramid with hollow sides. One corner of its base holds the vocal fold, another one the muscles; its tip
/// bends back and inwards.
float ArytenoidCartilage(vec3 p) {
    constexpr vec3 ToFold(0.18f, 148.62f, 3.52f), ToMuscles(0.92f, 148.5f, 2.62f),
        Inner(0.26f, 148.62f, 2.5f), Tip(0.34f, 149.55f, 2.5f);
    const auto side = [&](vec3 a, vec3 b, vec3 c) { return dot(p - a, normalize(cross(b - a, c - a))); };
    float body = Overlap(side(ToFold, ToMuscles, Tip), side(ToMuscles, Inner, Tip), 0.12f);
    body = Overlap(body, side(Inner, ToFold, Tip), 0.12f);
    body = Overlap(body, side(ToFold, Inner, ToMuscles), 0.12f) - 0.07f;
    body = Carve(body, Ball(p - vec3(0.95f, 149.3f, 3.35f), 0.42f), 0.12f);
    const float knob = Rod(p, {0.62f, 148.62f, 2.68f}, ToMuscles, 0.21f, 0.13f);
    const float horn = Rod(p, {0.34f, 149.4f, 2.52f}, {0.20f, 149.82f, 2.36f}, 0.11f, 0.07f);
    return Join(Join(body, knob, 0.2f), horn, 0.15f);
}

/// From its stalk in the thyroid cartilage's angle up behind the tongue, like a leaf.
float Epiglottis(vec3 p) {
    static const std::vector<vec2> outline = Rounded({{-0.3f, 148.95f},
                                                      {0.09f, 148.95f},
                                                      {0.13f, 149.5f},
                                                      {0.38f, 150.15f},
                                                      {0.82f, 150.9f},
                                                      {1.08f, 151.6f},
                                                      {0.92f, 152.2f},
                                                      {0.45f, 152.42f},
                                                      {0, 152.38f},
                                                      {-0.3f, 152.4f},
                                                      {-0.3f, 148.95f}});
    const float x = std::abs(p.x), up = Saturate((p.y - 148.9f) / 3.5f);
    const float middle = 4.75f - 0.55f * up + 0.35f * std::sin(Pi * up) - 0.29f * x * x * up;
    return Plate(Polygon({x, p.y}, outline), 0.93f * std::abs(p.z - middle) - 0.08f, 0.08f);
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
    const float atHorn = 1.25f * smoothstep(0.86f, 1.0f, std::abs(side));
    const vec3 below(1.88f * side, 150.05f + atHorn - 0.95f * std::exp(-8 * side * side),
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
    const vec3 above(0.72f * std::sin(angle), 147.8f, 3.90f + 0.85f * std::cos(angle));
    return mix(below, above, at.y);
}

} // namespace

float LarynxSurface(vec3 p) {
    const float plates = min(ThyroidCartilage(p), CricoidCartilage(p));
    return min(plates, Ellipsoid(p - vec3(0, 148.6f, 3.9f), {1.6f, 2.4f, 1.3f}));
}

Parts MakeLarynx(float cell) {
    const auto draw = [&](float (*shape)(vec3), const char* id) {
        Mesh mesh = Polygonise(shape, Room, cell * 0.25f, 2.0f);
        mesh.DropCrumbs();
        mesh.Polish(3);
        return Part{std::move(mesh), Tissue::Cartilage, id};
    };
    Parts parts{draw(ThyroidCartilage, "09230010"),
                draw(CricoidCartilage, "09230020"),
                draw(Epiglottis, "09230030"),
                {Leaf(HyoidMembrane, 0.08f, 24, 8), Tissue::Ligament, "09230040"},
                {Leaf(CricoidMembrane, 0.1f, 8, 3), Tissue::Ligament, "09230050"}};
    AppendPair(parts, draw(ArytenoidCartilage, "09220010"));
    AppendPair(parts, draw(VocalFold, "09220020"));
    return parts;
}

} // namespace Drawing
