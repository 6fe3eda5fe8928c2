/*
 * Describes the bones of the wrist as distance functions, less than 0 inside a bone, and hands
 * them out with what is needed to build them. Simple shapes such as ellipsoids, rods and outlined
 * blocks are joined smoothly into a bone. Several landmarks are constants that both the functions
 * and the table use, so a tubercle and its label move together. BonesOfWrist turns the rows of the
 * table into loose bones with one common cell size.
 */
#include "authoring/drawing/body/WristBones.h"

#include "authoring/drawing/shapes/Curve.h"

namespace Drawing {

namespace {

/// A block with this outline as seen from the palm, narrower towards it and domed on both faces.
float Block(vec3 p, const std::vector<vec2>& outline, vec2 middle, float from, float to) {
    const vec2 way = vec2(p) - middle;
    // Grows from 1 at `from` to 1.12 at `to`. As it stretches the point and not the outline, the
    // block shrinks to 1 / 1.12, about 0.89 of its width, at the palm.
    const float narrowing = 1 + 0.12f * (p.z - from) / (to - from);
    // The square of the distance from the middle lowers both faces: one unit away they lie 0.16
    // deeper, which makes the domes.
    const float faces = std::abs(p.z - (from + to) / 2) - (to - from) / 2 + 0.16f * dot(way, way);
    // Taking 0.2 off the distance widens the outline by that much all round, so the bones reach
    // beyond the points listed for them.
    return Plate(Polygon(middle + way * narrowing, outline) - 0.2f, faces, 0.38f);
}

constexpr vec3 ScaphoidTubercle(-1.62f, -1.40f, 1.05f), HookOfHamate(1.45f, -0.46f, 1.72f),
    HeadOfCapitate(0.14f, -1.72f, -0.02f);
constexpr Landmark TrapeziumTubercle{
    "Tubercle of trapezium bone", {-1.45f, -1.05f, 1.55f}, {-1.75f, -0.55f, 1.72f}, 0.4f};

/// A boat, from its pole at the radius to the tubercle at the ball of the thumb.
float Scaphoid(vec3 p) {
    // Built at the first call and kept, since the function is asked for very many points. The
    // fourth number is the radius there.
    static const Curve boat{{{-0.62f, -2.28f, -0.06f, 0.62f},
                             {-1.10f, -2.05f, 0.10f, 0.60f},
                             {-1.46f, -1.66f, 0.45f, 0.54f},
                             vec4(ScaphoidTubercle, 0.44f)}};
    return Around(p, boat, 8);
}

/// A half moon around the capitate's head.
float Lunate(vec3 p) { return Ellipsoid(p - vec3(0.45f, -2.25f, 0.06f), {0.84f, 0.74f, 0.95f}); }

float Triquetrum(vec3 p) {
    // Only the box is turned. The ball is placed in the hand's space, so its middle doesn't move
    // if the angle is changed.
    const vec3 q = TurnZ(p - vec3(1.62f, -1.92f, 0.05f), 35);
    return Join(Box(q, {0.78f, 0.72f, 0.72f}, 0.55f), Ball(p - vec3(2.12f, -1.62f, 0.15f), 0.46f), 0.5f);
}

float Pisiform(vec3 p) { return Ellipsoid(p - vec3(1.98f, -1.72f, 1.10f), {0.44f, 0.60f, 0.52f}); }

/// Its saddle bears the thumb; the long flexor of the wrist runs in the groove beside its ridge.
float Trapezium(vec3 p) {
    const vec3 middle(-1.93f, -0.72f, 0.78f), ahead = normalize(vec3(-0.55f, 0.75f, 0.36f));
    // The part along `ahead` is taken out, so that the three axes stand square to each other.
    // Otherwise the box below would come out skewed.
    const vec3 front = normalize(vec3(0.55f, 0.0f, 0.83f) - ahead * dot(vec3(0.55f, 0.0f, 0.83f), ahead));
    const vec3 way = p - middle;
    const vec3 q(dot(way, cross(ahead, front)), dot(way, ahead), dot(way, front));
    // The surface lies at 0.52 in the middle, rises along x and falls along z: at x = 0.5 it is at
    // 0.595, at z = 0.5 at 0.445. Overlap cuts the box off there.
    const float saddle = q.y - 0.52f - 0.30f * q.x * q.x + 0.30f * q.z * q.z;
    const float body = Overlap(Box(q, {0.82f, 0.88f, 0.84f}, 0.62f), saddle, 0.2f);
    return Join(body, Rod(p, TrapeziumTubercle.from, TrapeziumTubercle.to, 0.22f), 0.25f);
}

float Trapezoid(vec3 p) {
    static const std::vector<vec2> outline = {
        {-1.42f, -0.12f}, {-1.0f, 0.06f}, {-0.62f, -0.08f}, {-0.62f, -1.38f}, {-1.22f, -1.38f}};
    return Block(p, outline, {-1.0f, -0.5f}, -0.92f, 0.80f);
}

float Capitate(vec3 p) {
    static const std::vector<vec2> outline = {{-0.48f, -0.13f}, {0.45f, -0.18f}, {0.52f, -0.8f},
                                              {0.38f, -1.6f},   {-0.30f, -1.6f}, {-0.48f, -0.8f}};
    const float body = Block(p, outline, {0, -0.7f}, -1.0f, 0.80f);
    return Join(body, Ellipsoid(p - HeadOfCapitate, {0.66f, 0.74f, 0.74f}), 0.25f);
}

/// A wedge with a hook that bends over the palm's tendons.
float Hamate(vec3 p) {
    static const std::vector<vec2> outline = {{0.66f, -0.18f}, {1.45f, -0.13f}, {2.02f, -0.28f},
                                              {2.05f, -0.82f}, {1.22f, -1.85f}, {0.80f, -1.9f}};
    const float body = Block(p, outline, {1.3f, -0.8f}, -0.95f, 0.78f);
    static const Curve hook{
        {{1.72f, -0.55f, 0.45f, 0.34f}, {1.70f, -0.50f, 1.15f, 0.27f}, vec4(HookOfHamate, 0.23f)}};
    // Squeezing y towards -0.5 before measuring makes the hook 1 / 0.62, about 1.6 times as broad
    // in y, a plate rather than a rod. Its tip hardly shifts, since it lies at -0.46, close to
    // that line.
    const vec3 flat(p.x, -0.5f + (p.y + 0.5f) * 0.62f, p.z);
    return Join(body, Around(flat, hook, 8), 0.3f);
}

/// Of the second row, the capitate is the keystone.
const struct {
    const char* id;
    float (*shape)(vec3);
    // Two opposite corners with some room around the shape: the hook of the hamate ends at about
    // 1.72 + 0.23 = 1.95, its box at 2.2.
    Bounds bounds;
    // Runs from 9 for the pisiform to 12 for the capitate.
    int firmness;
    std::vector<Landmark> landmarks{};
} Wrist[] = {
    {"01620110",
     Scaphoid,
     {{-2.4f, -3.1f, -0.9f}, {0.2f, -0.7f, 1.7f}},
     11,
     {{"Tubercle of scaphoid bone", ScaphoidTubercle, ScaphoidTubercle, 0.65f}}},
    {"01620120", Lunate, {{-0.6f, -3.2f, -1.1f}, {1.5f, -1.3f, 1.2f}}, 10},
    {"01620130", Triquetrum, {{0.6f, -3.0f, -0.9f}, {2.8f, -0.9f, 1.0f}}, 10},
    {"01620140", Pisiform, {{1.4f, -2.5f, 0.4f}, {2.6f, -0.9f, 1.8f}}, 9},
    {"01620150", Trapezium, {{-3.2f, -2.0f, -0.6f}, {-0.8f, 0.6f, 2.2f}}, 11, {TrapeziumTubercle}},
    {"01620160", Trapezoid, {{-1.9f, -1.8f, -1.2f}, {-0.2f, 0.5f, 1.0f}}, 11},
    {"01620170",
     Capitate,
     {{-0.9f, -2.7f, -1.1f}, {1.1f, 0.3f, 0.9f}},
     12,
     {{"Head of capitate bone", HeadOfCapitate, HeadOfCapitate, 0.85f}}},
    {"01620180",
     Hamate,
     {{0.3f, -2.4f, -1.1f}, {2.6f, 0.3f, 2.2f}},
     11,
     {{"Hook of hamate bone", HookOfHamate - vec3(0, 0, 0.6f), HookOfHamate, 0.5f}}},
};

} // namespace

std::vector<LooseBone> BonesOfWrist(float cell) {
    std::vector<LooseBone> bones;
    // The names are bound by position, so they must follow the order of the fields in the table's
    // struct.
    for (const auto& [id, shape, bounds, firmness, landmarks] : Wrist)
        bones.push_back({id, shape, bounds, firmness, cell, landmarks});
    return bones;
}

} // namespace Drawing
