#include "authoring/drawing/body/FootBones.h"

#include "authoring/drawing/body/Part.h"
#include "authoring/drawing/shapes/Curve.h"

namespace Drawing {

namespace {

constexpr vec3 Up(0, 1, 0), AcrossFoot(0.6f, 0, 0);
constexpr float Gap = 0.05f; // filled with cartilage

/// The heel bone's vault, on which the talus glides.
float Vault(vec3 p) {
    return Ellipsoid(TurnX(TurnY(p - vec3(0.55f, 3.85f, -0.95f), 25), 18), {1.65f, 1.15f, 1.95f});
}

constexpr vec3 HeadOfTalus(-1.1f, 4.95f, 3.7f), CornerOfTalus(1.95f, 4.75f, 0.15f);
constexpr vec3 OuterKnob(0.30f, 4.85f, -2.55f), InnerKnob(-0.75f, 4.95f, -2.20f);

float Talus(vec3 p) {
    // A pulley, broader in front, with a groove between its two edges.
    const float across = p.x - 0.05f, halfWidth = 1.48f + 0.10f * p.z;
    const float groove = 0.11f * Hill(across, 0.05f, 0.75f);
    const float wheel = length(vec2(p.y - 6.15f, p.z)) - 2.10f + groove;
    const float waist = 0.22f * Hill(p.y, 5.9f, 0.8f) * smoothstep(0.2f, -0.8f, across);
    const float pulley = Overlap(wheel, std::abs(across) - halfWidth + waist, 0.25f);
    const float below = Box(p - vec3(0.1f, 5.35f, -0.1f), {1.50f, 1.1f, 2.05f}, 0.5f);
    // Two knobs behind, with the groove for the great toe's long flexor.
    const float outerKnob = Rod(p, {0.25f, 5.0f, -1.5f}, OuterKnob, 0.60f, 0.38f);
    const float innerKnob = Rod(p, {-0.75f, 5.0f, -1.4f}, InnerKnob, 0.55f, 0.32f);
    // Below the fibula the side runs out into a corner.
    const float corner = Join(Rod(p, {1.1f, 5.9f, -0.5f}, CornerOfTalus, 0.55f, 0.30f),
                              Rod(p, {1.1f, 5.7f, 0.9f}, CornerOfTalus, 0.50f, 0.30f), 0.5f);
    const float neck = Rod(vec3(p.x, p.y, p.z) * vec3(0.92f, 1.12f, 1), {-0.25f, 6.85f, 1.1f},
                           {-0.85f, 5.75f, 3.0f}, 1.32f, 1.15f);
    const float head = Ellipsoid(TurnZ(p - HeadOfTalus, -25), {1.62f, 1.22f, 1.15f});
    const float knobs = Join(outerKnob, innerKnob, 0.15f);
    float bone = Join(Join(pulley, below, 0.35f), knobs, 0.35f);
    bone = Join(Join(bone, corner, 0.4f), Join(neck, head, 0.35f), 0.5f);
    bone = Carve(bone, Vault(p) - Gap, 0.12f);
    // The canal between both joints with the heel bone.
    return Carve(bone, Rod(p, {-1.7f, 4.05f, -0.5f}, {2.1f, 4.15f, 2.0f}, 0.36f, 0.62f), 0.25f);
}

constexpr vec3 Shelf(-0.85f, 4.0f, 0.85f);
constexpr Landmark BetweenTendons{"Fibular trochlea", {2.10f, 3.05f, -0.35f}, {2.42f, 2.72f, 0.55f}, 0.45f};

float Calcaneus(vec3 p) {
    // Seen from the side.
    static const std::vector<vec2> outline = Rounded({{-5.9f, 2.3f},
                                                      {-5.95f, 3.1f},
                                                      {-5.65f, 3.95f},
                                                      {-4.7f, 4.1f},
                                                      {-3.2f, 3.7f},
                                                      {-1.5f, 4.05f},
                                                      {-0.4f, 3.9f},
                                                      {0.4f, 3.35f},
                                                      {1.5f, 3.4f},
                                                      {2.2f, 3.45f},
                                                      {2.25f, 2.45f},
                                                      {0.6f, 2.0f},
                                                      {-2.0f, 1.7f},
                                                      {-3.7f, 1.35f},
                                                      {-5.1f, 1.15f},
                                                      {-5.7f, 1.4f},
                                                      {-5.9f, 2.3f}});
    constexpr float Rounding = 0.6f;
    const float atHeel = smoothstep(-3.0f, -5.2f, p.z), inFront = smoothstep(-1.0f, 2.0f, p.z);
    const float middle = mix(0.42f, 1.52f, Saturate((p.z + 4.5f) / 7)), across = p.x - middle;
    const float halfWidth = 1.28f + 0.40f * atHeel * Saturate((4.4f - p.y) / 2.8f) + 0.12f * inFront;
    float bone = Plate(Polygon({p.z, p.y}, outline) - Rounding, std::abs(across) - halfWidth, 0.85f);
    const float innerFoot = Ellipsoid(p - vec3(-0.25f, 1.15f, -4.75f), {0.80f, 0.55f, 0.95f});
    const float outerFoot = Ellipsoid(p - vec3(1.15f, 1.25f, -4.45f), {0.45f, 0.45f, 0.65f});
    bone = Join(Join(bone, innerFoot, 0.5f), outerFoot, 0.4f);
    bone = Join(bone, Vault(p), 0.35f);
    // The inner side is hollow below the shelf that bears the talus.
    bone = Carve(bone, Ellipsoid(p - vec3(-1.50f, 2.35f, -0.9f), {1.20f, 0.95f, 2.3f}), 0.8f);
    const float shelf = Ellipsoid(TurnZ(p - Shelf, -8), {1.45f, 0.60f, 1.10f});
    bone = Join(bone, shelf, 0.5f);
    bone = Carve(bone, Rod(p, {-1.35f, 3.28f, -1.2f}, {-1.45f, 3.25f, 2.4f}, 0.34f), 0.2f);
    // Its front reaches below the head of the talus.
    bone = Join(bone, Ellipsoid(p - vec3(0.95f, 3.55f, 1.9f), {1.25f, 0.85f, 0.95f}), 0.5f);
    const float ridge = Rod(p, BetweenTendons.from, BetweenTendons.to, 0.30f, 0.22f);
    return Join(bone, ridge, 0.35f);
}

/// The back of the foot, over which all bones before ankle and heel are vaulted as one; each is drawn in a
/// little between its joints. `along` runs from 0 in its middle to 1 at its ends.
float BelowInstep(vec3 p, float bone, float along) {
    const float ahead = p.z - 4, aside = (p.x + 0.7f) / 1.6f;
    const float top = 6.0f - 0.12f * ahead - 0.015f * ahead * ahead -
                      1.25f * (std::sqrt(1 + aside * aside) - 1) -
                      0.12f * max(p.x - 1.2f, 0.0f) * max(p.x - 1.2f, 0.0f);
    return Overlap(bone, 0.9f * (p.y - top), 0.7f) + 0.08f * Hill(along, 0, 0.6f);
}

/// Its faces are a little vaulted. Such bones reach into their neighbours, with which they share the room.
float Block(vec3 p, vec3 halfSize, float rounding) {
    return 0.9f * mix(Box(p, halfSize, rounding), Ellipsoid(p, halfSize * 1.25f), 0.4f);
}

constexpr vec3 KnobOfNavicular(-3.05f, 3.70f, 4.75f);

/// Like a boat: hollow behind, where it holds the head of the talus, with a knob on the inner side.
float Navicular(vec3 p) {
    const vec3 q = TurnZ(TurnY(p - vec3(-1.25f, 4.65f, 5.25f), 6), -14);
    const vec3 bent = q + vec3(0, 0, 0.10f * q.x * q.x);
    const float boat = BelowInstep(p, Block(bent, {2.05f, 1.55f, 0.95f}, 0.85f), bent.z / 0.95f);
    return Join(boat, Rod(p, {-2.6f, 4.2f, 5.0f}, KnobOfNavicular, 0.66f, 0.50f), 0.5f);
}

/// A wedge between its neighbours, broader above or below.
float Wedge(vec3 p, vec3 middle, vec3 halfSize, float turn, float broaderAbove) {
    const vec3 way = TurnY(p - middle, turn);
    const vec3 q(way.x / (1 + broaderAbove * way.y / halfSize.y), way.y, way.z);
    return BelowInstep(p, Block(q, halfSize + 0.05f, 0.85f), q.z / halfSize.z);
}

float InnerCuneiform(vec3 p) { return Wedge(p, {-2.30f, 3.70f, 7.2f}, {1.05f, 1.60f, 1.70f}, 4, -0.14f); }
float MiddleCuneiform(vec3 p) { return Wedge(p, {-0.75f, 4.50f, 6.8f}, {1.05f, 1.30f, 1.35f}, 0, 0.24f); }
float OuterCuneiform(vec3 p) { return Wedge(p, {0.70f, 4.15f, 6.9f}, {1.10f, 1.40f, 1.60f}, -6, 0.22f); }

constexpr vec3 CuboidMiddle(1.95f, 3.10f, 4.8f);
constexpr float TurnOfCuboid = -10;
// From its middle, not turned.
constexpr Landmark GrooveOfCuboid{"Groove for tendon of fibularis longus",
                                  {-1.2f, -1.65f, 1.15f},
                                  {1.7f, -1.45f, 0.75f},
                                  0.32f,
                                  {0, -1, 0}},
    RidgeOfCuboid{
        "Tuberosity of cuboid bone", {-0.9f, -1.10f, -0.1f}, {1.1f, -1.10f, 0.0f}, 0.32f, {0, -1, 0}};

/// Shorter on its outer side, where a tendon turns round it into the groove below.
float Cuboid(vec3 p) {
    const vec3 q = TurnY(p - CuboidMiddle, TurnOfCuboid);
    const float outwards = clamp(q.x, -1.5f, 1.5f);
    const vec3 wedge(q.x, (q.y + 0.16f * q.x) / (1 - 0.26f * outwards), q.z / (1 - 0.16f * outwards));
    const float body = BelowInstep(p, Block(wedge, {1.70f, 1.50f, 2.0f}, 0.95f), wedge.z / 2.0f);
    const float inner = Ellipsoid(p - vec3(0.85f, 3.35f, 4.1f), {1.2f, 1.15f, 1.4f}); // to the navicular
    const float groove = Rod(q, GrooveOfCuboid.from, GrooveOfCuboid.to, 0.36f);
    const float ridge = Rod(q, RidgeOfCuboid.from, RidgeOfCuboid.to, 0.40f);
    return Carve(Join(Join(body, inner, 0.6f), ridge, 0.4f), groove, 0.25f);
}

constexpr vec3 KnobOfFifth(4.15f, 2.25f, 6.1f); // the midfoot's outermost bone

struct Toe {
    vec3 base, knuckle;
    float thickness;
    std::vector<float> lengths; // of the bones before the knuckle
};

const Toe Courses[] = {
    {{-2.3f, 3.5f, 8.4f}, {-2.9f, 1.65f, 14.1f}, 0.95f, {3.1f, 2.4f}},
    {{-0.75f, 4.2f, 7.7f}, {-0.65f, 1.55f, 14.9f}, 0.62f, {2.6f, 1.25f, 1.0f}},
    {{0.75f, 3.9f, 8.0f}, {1.15f, 1.45f, 14.4f}, 0.60f, {2.4f, 1.10f, 0.95f}},
    {{2.05f, 3.3f, 7.0f}, {2.8f, 1.35f, 13.6f}, 0.58f, {2.2f, 0.95f, 0.95f}},
    {{3.2f, 2.75f, 6.6f}, {4.35f, 1.2f, 12.6f}, 0.60f, {2.0f, 0.80f, 0.90f}},
};

std::vector<ToeBone> BonesOf(const Toe& toe) {
    const bool isGreat = &toe == Courses;
    std::vector<ToeBone> bones = {{toe.base, toe.knuckle, toe.thickness, true, false}};
    const vec3 ahead = normalize(vec3(toe.knuckle.x - toe.base.x, 0, toe.knuckle.z - toe.base.z) +
                                 vec3(isGreat ? 0.9f : 0.0f, 0, 0));
    const float slopes[] = {0.04f, -0.22f, -0.30f};
    vec3 at = toe.knuckle;
    for (std::size_t i = 0; i < toe.lengths.size(); ++i) {
        const vec3 end = at + normalize(ahead + Up * (isGreat ? -0.08f : slopes[i])) * toe.lengths[i];
        const bool isTip = i + 1 == toe.lengths.size();
        bones.push_back({at, end, toe.thickness * (0.88f - 0.08f * float(i)), false, isTip});
        at = end;
    }
    return bones;
}

/// A slender shaft between a broad base and a round head.
float ToeBoneShape(vec3 p, const ToeBone& bone) {
    const float length = glm::length(bone.to - bone.from), r = bone.radius;
    const vec3 along = (bone.to - bone.from) / length, up = normalize(Up - along * dot(Up, along));
    const vec3 way = p - bone.from;
    const vec3 q(dot(way, cross(up, along)), dot(way, up), dot(way, along));
    if (bone.isInMidfoot) {
        const vec3 sagging = q - vec3(0, 0.16f * std::sin(Saturate(q.z / length) * Pi), 0);
        const float base = Box(vec3(q.x / (1 + 0.15f * q.y / r), q.y, q.z - 0.55f * r),
                               vec3(1.10f, 1.42f, 1.1f) * r, 0.75f * r);
        const float shaft = Rod(sagging, {0, 0, r}, {0, 0, length - r}, r * 0.80f, r * 0.60f);
        const float head = Ellipsoid(q - vec3(0, 0, length - 0.95f * r), vec3(0.84f, 1.08f, 1.1f) * r);
        return Join(Join(base, shaft, r * 1.2f), head, r * 1.1f) * 0.9f;
    }
    const float base = Ellipsoid(q - vec3(0, 0, r * 0.35f), vec3(1.15f, 0.95f, 0.85f) * r);
    const float shaft = Rod(q, {0, 0, r * 0.5f}, {0, 0, length - r * 0.6f}, r * 0.78f, r * 0.64f);
    const vec3 end = q - vec3(0, 0, length - r * (bone.isTip ? 0.35f : 0.6f));
    const float head = bone.isTip ? Ellipsoid(end, vec3(0.85f, 0.42f, 0.42f) * r)
                                  : Ellipsoid(vec3(std::abs(end.x) - r * 0.35f, end.y, end.z),
                                              vec3(0.58f, 0.74f, 0.66f) * r);
    return Join(Join(base, shaft, r * 0.7f), head, r * 0.5f) * 0.9f;
}

std::vector<Landmark> LandmarksOfCuboid() {
    std::vector<Landmark> landmarks = {GrooveOfCuboid, RidgeOfCuboid};
    for (Landmark& landmark : landmarks) {
        for (vec3* end : {&landmark.from, &landmark.to})
            *end = CuboidMiddle + TurnY(*end, -TurnOfCuboid);
    }
    return landmarks;
}

std::vector<FootBone> MakeBones() {
    std::vector<FootBone> bones = {
        {"01720310",
         Talus,
         {{-3.2f, 3, -3.4f}, {2.8f, 8.8f, 5.2f}},
         false,
         {{"Head of talus", HeadOfTalus - AcrossFoot, HeadOfTalus + AcrossFoot, 1.45f},
          {"Lateral process of talus", CornerOfTalus, CornerOfTalus, 0.75f},
          {"Posterior process of talus", OuterKnob, InnerKnob, 0.6f}}},
        {"01720320",
         Calcaneus,
         {{-2.8f, 0, -7.2f}, {3.4f, 6, 4.2f}},
         false,
         {{"Sustentaculum tali", Shelf - 1.5f * AcrossFoot, Shelf, 1.0f}, BetweenTendons}},
        {"01720330",
         Navicular,
         {{-4.2f, 2.8f, 3.6f}, {1.2f, 6.6f, 6.8f}},
         true,
         {{"Tuberosity of navicular bone", KnobOfNavicular, KnobOfNavicular, 0.85f}}},
        {"01720340", InnerCuneiform, {{-3.8f, 1.8f, 5.1f}, {-0.7f, 5.9f, 9.3f}}, true},
        {"01720350", MiddleCuneiform, {{-2.4f, 2.9f, 5.1f}, {0.9f, 6.2f, 8.5f}}, true},
        {"01720360", OuterCuneiform, {{-1.0f, 2.5f, 5.0f}, {2.4f, 6, 8.9f}}, true},
        {"01720370", Cuboid, {{-0.9f, 1.2f, 2.0f}, {4.4f, 5.2f, 8.0f}}, true, LandmarksOfCuboid()}};
    int inFoot = 410, inToe = 510;
    for (const std::vector<ToeBone>& toe : Toes()) {
        for (const ToeBone& bone : toe) {
            int& number = bone.isInMidfoot ? inFoot : inToe;
            const bool isFifth = number == 450;
            const vec3 margin(bone.radius * 2 + (isFifth ? 0.5f : 0.0f));
            const auto shape = [bone, isFifth](vec3 p) {
                const float own = ToeBoneShape(p, bone);
                return isFifth ? Join(own, Rod(p, {3.55f, 2.4f, 8.0f}, KnobOfFifth, 0.52f, 0.30f), 0.6f)
                               : own;
            };
            bones.push_back({PartId("0172", number),
                             shape,
                             {glm::min(bone.from, bone.to) - margin, glm::max(bone.from, bone.to) + margin},
                             bone.isInMidfoot});
            if (isFifth)
                bones.back().landmarks.push_back(
                    {"Tuberosity of fifth metatarsal bone", KnobOfFifth, KnobOfFifth, 0.75f});
            number += 10;
        }
    }
    return bones;
}

} // namespace

const std::vector<std::vector<ToeBone>>& Toes() {
    static const std::vector<std::vector<ToeBone>> toes = [] {
        std::vector<std::vector<ToeBone>> all;
        for (const Toe& toe : Courses)
            all.push_back(BonesOf(toe));
        return all;
    }();
    return toes;
}

const std::vector<FootBone>& FootBones() {
    static const std::vector<FootBone> bones = MakeBones();
    return bones;
}

float FootBoneShape(vec3 p, std::size_t index) {
    constexpr float Near = 0.5f, Rounding = 0.16f;
    const FootBone& own = FootBones()[index];
    const float alone = own.shape(p);
    if (alone > Near)
        return alone;
    float bone = alone;
    for (std::size_t i = 0; i < FootBones().size(); ++i) {
        const FootBone& other = FootBones()[i];
        const bool isShared = own.isInMidfoot && other.isInMidfoot;
        if (i == index || (i > index && !isShared) || !IsIn(p, other.bounds))
            continue;
        const float there = other.shape(p);
        bone = Overlap(bone, isShared ? (alone - there + Gap) / 2 : Gap - there, Rounding);
    }
    return bone;
}

} // namespace Drawing
