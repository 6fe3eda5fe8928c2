#include "authoring/drawing/body/SkullBones.h"

#include "authoring/drawing/body/AirSinuses.h"
#include "authoring/drawing/body/Nose.h"
#include "authoring/drawing/body/Skin.h"
#include "authoring/drawing/body/Skull.h"
#include "authoring/drawing/body/SkullBase.h"
#include "authoring/drawing/body/Teeth.h"
#include "authoring/drawing/shapes/Noise.h"

#include <glm/gtc/matrix_transform.hpp>

namespace Drawing {

namespace {

/// The roofs over eyes and nose are thin, the floor behind them is stronger.
float LeastWall(vec3 p) { return mix(0.34f, 0.18f, smoothstep(3.2f, 4.6f, p.z)); }

/// The skull with room for the brain.
float HollowSkull(vec3 p) {
    const float room = BrainRoom(p);
    const float belowOpening = Box(p - vec3(0, -6.75f, -2.0f), {1.25f, 1.1f, 1.5f}, 0.2f);
    const float wall = Overlap(room - LeastWall(p), -belowOpening, 0.4f);
    if (p.y > 0)
        return Carve(Skull(p), room, 0.06f);
    // Both have nearly the same outside behind the face.
    const float toCondyle = length(vec2(std::abs(p.x) - 1.45f, (p.z + 2.05f) * 0.8f));
    const float softness = 0.05f + 0.65f * smoothstep(3.0f, 0.5f, p.z) * smoothstep(0.7f, 1.7f, toCondyle);
    const float outside = Join(Skull(p), wall, softness);
    return Carve(WithForamina(outside - BaseRelief(p), p), room, 0.06f);
}

/// Below 0 on the side to which `normal` points.
float Before(vec3 p, vec3 on, vec3 normal) { return -dot(p - on, normalize(normal)); }

/// Sutures are never quite straight, least in the braincase.
vec3 Wavy(vec3 p) {
    const float face = smoothstep(0.5f, 3.5f, p.z) * smoothstep(1.0f, -0.5f, p.y);
    const vec3 wave(Noise(p * 2.6f, 21), Noise(p * 2.6f, 22), Noise(p * 2.6f, 23));
    return p + (wave - 0.5f) * mix(0.34f, 0.06f, face);
}

/// With the crest on its inner side that meets the septum.
float NasalRegion(vec3 left) {
    const float beside = left.x - 0.50f - 0.10f * (left.y + 3.3f) * (left.y + 3.3f);
    const float inside = 7.95f - 0.33f * (left.y + 2.3f) - 0.5f * left.x - left.z;
    const float crest = max(left.x - 0.14f, 8.05f - left.z);
    return max(max(beside, std::abs(left.y + 3.9f) - 1.6f), min(inside, crest));
}

float MaxillaRegion(vec3 left) {
    const float beside =
        mix(left.x, max(left.x, 2.9f), smoothstep(0.6f, 1.0f, left.x)); // all of the socket's floor
    const float below = Before({beside, left.y, left.z}, {2.9f, -5.15f, 6.6f}, {0.25f, -1, 0.1f});
    // At the back it ends at the inferior orbital fissure.
    const float floor = max(max(Before(left, {3.2f, -4.9f, 4.6f}, {-0.76f, 0, 0.65f}), left.y + 4.3f),
                            max(3.8f - left.z, 1.4f - left.x));
    const float besideNose = min(Rod(left, {1.1f, -2.9f, 7.9f}, {1.7f, -6.5f, 7.8f}, 0.70f, 1.2f),
                                 Box(left - vec3(1.05f, -3.95f, 8.2f), {0.55f, 1.5f, 1.0f}, 0.1f));
    const float pterygoid = Box(left - vec3(1.6f, -6.2f, 2.6f), {1.1f, 2.6f, 1.25f}, 0.1f);
    const float besideConcha = Box(left - vec3(1.6f, -5.2f, 5.6f), {0.53f, 0.63f, 1.8f}, 0.05f);
    return max(
        Join(max(max(min(min(below, floor), besideConcha), 1.6f - left.z), left.x - 5.0f), besideNose, 0.3f),
        -pterygoid);
}

/// It meets the frontal bone beside the eye and the temporal bone in the middle of the arch.
float ZygomaticRegion(vec3 left) {
    const vec3 middle = left - vec3(5.6f, -5.9f, 6.1f);
    return max(max(Ellipsoid(middle, {2.3f, 3.6f, 2.9f}), left.y + 2.45f),
               Before(left, {3.4f, -5.6f, 7.4f}, {1, 0.35f, 0.1f}));
}

/// The upper edge of the sphenoid bone in the temple.
float TempleEdge(vec3 left) { return -0.5f - 0.42f * (left.z - 3); }

float FrontalRegion(vec3 left) {
    const float beforeCrownSuture = Before(left, {0, 7.4f, 1.2f}, {0, 0.32f, 1});
    // In the temple it ends higher than in the eye socket, whose roof it is.
    const float inTemple = smoothstep(4.5f, 5.1f, left.x) * smoothstep(6.3f, 5.7f, left.z);
    const float overNose = 0.3f * smoothstep(1.3f, 0.3f, left.x);
    const float inSocket = -2.6f - 0.07f * left.x + overNose + 0.5f * smoothstep(7.2f, 5.0f, left.z);
    const float overCells =
        Box(left - vec3(0, -2.4f, 6.1f), {1.75f, 0.5f, 2.0f}, 0.05f); // of the ethmoid bone
    return min(max(beforeCrownSuture, mix(inSocket, TempleEdge(left), inTemple) - left.y), overCells);
}

/// The septum's upper part with the comb on it, the sieve, and the air cells on both sides with their
/// conchae.
float EthmoidRegion(vec3 left) {
    const float plate = Box(left - vec3(0, -4.9f, 5.9f), {0.16f, 2.2f, 2.15f}, 0.02f);
    const float comb = Box(left - vec3(0, -2.1f, 5.5f), {0.13f, 1.0f, 1.55f}, 0.02f);
    const float cells = Box(left - vec3(0, -3.6f, 5.43f), {1.5f, 1.02f, 1.6f}, 0.05f);
    const float concha = Box(left - vec3(0.5f, -4.9f, 5.43f), {0.6f, 0.5f, 1.6f}, 0.05f);
    return min(min(plate, comb), min(cells, concha));
}

constexpr vec3 ArchBehind(6.5f, -4.9f, 0), ArchInFront(6.5f, -5.2f, 5);
constexpr vec3 RockOutside(4.6f, -5.0f, -0.7f), RockInside(1.9f, -5.0f, 0.45f);

float TemporalRegion(vec3 left) {
    const float scale = Ellipsoid(left - vec3(7.2f, -3.7f, -0.4f), {3.2f, 3.2f, 4.0f});
    const float behindEar = Ellipsoid(left - vec3(5.2f, -6.0f, -1.4f), {2.4f, 3.6f, 2.8f});
    const float arch = Rod(left, ArchBehind, ArchInFront, 0.9f);
    const float joint = Ellipsoid(left - vec3(5.2f, -4.9f, 1.0f), {1.8f, 1.3f, 1.5f}); // roof of the jaw's
    constexpr vec3 Tall(1, 0.4f, 1);
    const float rock = Rod(left * Tall, RockOutside * Tall, RockInside * Tall, 1.35f, 0.65f);
    const float styloid = Rod(left, {4.5f, -6.2f, 0.3f}, {3.9f, -9.1f, 1.35f}, 0.45f);
    return Join(min(min(Join(Join(scale, behindEar, 0.6f), arch, 0.3f), rock), styloid), joint, 0.3f);
}

/// How far in front the rock bone's middle lies. It parts the occipital bone behind it from the sphenoid
/// bone.
float InRock(vec3 left) {
    return mix(RockOutside.z, RockInside.z, (left.x - RockOutside.x) / (RockInside.x - RockOutside.x));
}

float OccipitalRegion(vec3 left) {
    const float behindSuture = Before(left, {0, 4.2f, -7.9f}, {-0.72f, -0.55f, -1});
    return max(min(behindSuture, left.y + 3.6f),
               left.z - mix(0.2f, InRock(left) - 0.6f, smoothstep(0.9f, 1.6f, left.x)));
}

float SphenoidRegion(vec3 left) {
    const float inTemple = mix(0.8f, 2.6f, smoothstep(-4.6f, -3.0f, left.y));
    const float beside = mix(InRock(left), inTemple, smoothstep(3.4f, 4.4f, left.x));
    const float back = mix(0.2f, beside, smoothstep(0.9f, 1.6f, left.x)); // behind the saddle
    const float behindPalate = Box(left - vec3(0, -8.0f, 3.7f), {1.18f, 1.0f, 0.5f}, 0.05f);
    return max(max(left.z - 6.8f, -behindPalate), Overlap(back - left.z, left.y - TempleEdge(left), 1.2f));
}

float ParietalRegion(vec3 left) { return left.z - 4.5f; }

/// In the inner wall of the eye socket, behind its rim.
float LacrimalRegion(vec3 left) {
    return Box(left - vec3(1.56f, -3.55f, 6.75f), {0.51f, 1.05f, 0.42f}, 0.05f);
}

/// The hind part of the palate, and a plate that climbs from it in the side wall of the nose.
float PalatineRegion(vec3 left) {
    return min(Box(left - vec3(0.9f, -8.0f, 4.25f), {1.3f, 0.95f, 0.48f}, 0.1f),
               Box(left - vec3(1.2f, -6.4f, 4.3f), {0.24f, 1.25f, 0.42f}, 0.1f));
}

float LowerConchaRegion(vec3 left) {
    return max(Rod(left, {0.9f, -6.35f, 7.4f}, {0.9f, -6.25f, 3.9f}, 0.52f, 0.45f), left.x - 1.2f);
}

float VomerRegion(vec3 left) {
    const float below = Before(left, {0, -5.4f, 4.0f}, {0, -1, -0.35f});
    return max(max(below, max(left.x - 0.3f, -7.3f - left.y)), std::abs(left.z - 5.5f) - 2.1f);
}

/// Each bone takes what those before it have left.
constexpr struct {
    const char* id;
    float (*region)(vec3 left);
    bool isPair;
    Bounds bounds;
    float cell = 1; // at most; small bones have sharp edges
    float (*withAir)(float bone, vec3 p) = nullptr;
} Bones[] = {
    {"01120060", LacrimalRegion, true, {{0.5f, -4.9f, 6.1f}, {2.3f, -2.2f, 7.5f}}, 0.05f},
    {"01120080", LowerConchaRegion, true, {{-0.2f, -7, 3.2f}, {1.5f, -5.5f, 8.1f}}, 0.05f},
    {"01130070", VomerRegion, false, {{-0.5f, -7.8f, 3.1f}, {0.5f, -5, 7.9f}}},
    {"01120070", PalatineRegion, true, {{-0.4f, -9.2f, 3}, {2.5f, -4.2f, 4.9f}}, 0.06f},
    {"01120050", NasalRegion, true, {{-0.4f, -6, 7.5f}, {1.8f, -1.8f, 10.5f}}, 0.05f},
    {"01120030", ZygomaticRegion, true, {{2.8f, -8.5f, 2}, {8.2f, -2, 9}}},
    {"01120040", MaxillaRegion, true, {{-0.4f, -10.5f, 1}, {6.5f, -1, 10}}, 0.07f, WithMaxillarySinus},
    {"01130050", EthmoidRegion, false, {{-2.0f, -7.4f, 3.2f}, {2.0f, -1.0f, 8.4f}}, 0.06f},
    {"01130020", FrontalRegion, false, {{-7.5f, -3.5f, 0}, {7.5f, 8.5f, 10}}, 0.12f, WithFrontalSinus},
    {"01120020", TemporalRegion, true, {{0.7f, -10, -5.5f}, {8.5f, 2.5f, 4.5f}}, 0.12f},
    {"01130030", OccipitalRegion, false, {{-7.5f, -9, -10.5f}, {7.5f, 5.5f, 2}}, 0.13f},
    {"01130040", SphenoidRegion, false, {{-7.5f, -9.5f, 0}, {7.5f, 1, 7}}, 0.11f, WithSphenoidalSinus},
    {"01120010", ParietalRegion, true, {{-0.4f, -6, -10}, {8, 8.5f, 5}}},
};

float CellOf(int index, float cell) {
    return min(min(cell, Bones[index].cell), Bones[index].bounds.low.z > 0.9f ? 0.10f : 0.16f);
}

/// A bone of a pair ends in the middle. Cells round its edges off: it grows by as much, so that no suture
/// gapes.
float BoneShape(vec3 p, int index, float cell) {
    const vec3 wavy = Wavy(p), left = OnLeft(wavy);
    float region = Bones[index].region(left);
    for (int before = 0; before < index; ++before)
        region = max(region, -Bones[before].region(left));
    if (Bones[index].isPair)
        region = max(region, -max(wavy.x, p.x)); // or it would gape there with its mirror image
    // The skull's formula is long, and most places belong to other bones.
    if (region > 0.8f)
        return region;
    const float skull = HollowSkull(p);
    const bool holdsTeeth = Bones[index].region == MaxillaRegion;
    const float solid = holdsTeeth ? WithSockets(skull, OnLeft(p), TeethRow::Upper) : skull;
    const float bone = Overlap(solid, region - 0.25f * cell, 0.03f);
    return Bones[index].withAir ? Bones[index].withAir(bone, p) : bone;
}

std::vector<Landmark> LandmarksOf(std::string_view bone) {
    std::vector<Landmark> landmarks = LandmarksOfSkull(bone);
    if (bone != "01120020")
        return landmarks;
    landmarks.push_back(
        {"Zygomatic process of temporal bone", mix(ArchBehind, ArchInFront, 0.25f), ArchInFront, 0.9f});
    for (const float higher : {0.0f, 0.8f})
        landmarks.push_back({"Petrous part of temporal bone",
                             mix(RockOutside, RockInside, 0.2f) + vec3(0, higher, 0),
                             RockInside + vec3(0, higher, 0), 1.35f});
    return landmarks;
}

constexpr vec3 HyoidMiddle(0, 151.4f, 5.4f); // before the third vertebra of the neck
const Curve HyoidHorn{{{0, 0, 1.22f, 0.44f},
                       {0.6f, 0.01f, 1.1f, 0.44f},
                       {1.25f, 0.06f, 0.55f, 0.38f},
                       {1.8f, 0.3f, -0.8f, 0.20f},
                       {2.1f, 0.7f, -2.5f, 0.22f}}};

constexpr Landmark LesserHorn{"Lesser horn", {1.25f, 0.2f, 0.5f}, {1.45f, 0.8f, 0.2f}, 0.3f};

/// In the body's space.
float Hyoid(vec3 p) {
    const vec3 left = WithoutEdge(p - HyoidMiddle);
    return Join(Around(left, HyoidHorn, 20), Rod(left, LesserHorn.from, LesserHorn.to, 0.2f, 0.12f), 0.2f);
}

} // namespace

vec3 HyoidAt(float along) { return HyoidMiddle + vec3(HyoidHorn.At(along)); }

Parts MakeSkull(float cell) {
    const mat4 head = glm::translate(mat4(1), HeadAt);
    Parts parts;
    for (int i = 0; i < int(std::size(Bones)); ++i) {
        const float own = CellOf(i, cell);
        Mesh mesh = Polygonise([&](vec3 p) { return BoneShape(p, i, own); }, Bones[i].bounds, own, 3.0f);
        mesh.DropCrumbs();
        mesh.Polish(1);
        Part bone{.mesh = mesh, .id = Bones[i].id, .landmarks = LandmarksOf(Bones[i].id)};
        if (Bones[i].isPair) {
            AppendPair(parts, Transformed(bone, head));
            continue;
        }
        bone.landmarks = OnBothSides(bone.landmarks);
        parts.push_back(Transformed(bone, head));
    }
    const auto belowSkin = [](vec3 p) {
        const float skin = max(HeadSkin(p, Sex::Male), HeadSkin(p, Sex::Female));
        return Carve(Overlap(NoseCartilages(p), skin + 0.08f, 0.05f), Skull(p) - 0.02f, 0.12f);
    };
    Mesh nose = Polygonise(belowSkin, {{-2, -8, 6.5f}, {2, -4, 12}}, min(cell, 0.05f));
    nose.DropCrumbs();
    nose.Polish(2);
    parts.push_back({nose.Transformed(head), Tissue::Cartilage, "01130060"});
    return parts;
}

Parts MakeJaw(float cell) {
    const mat4 head = glm::translate(mat4(1), HeadAt);
    const auto withSockets = [](vec3 p) { return WithSockets(Jaw(p), OnLeft(p), TeethRow::Lower); };
    Mesh jaw = Polygonise(withSockets, {{-7, -14.5f, -1}, {7, -3.5f, 10}}, min(cell, 0.08f));
    jaw.Polish(2);
    Parts parts = {
        Transformed({.mesh = jaw, .id = "01130010", .landmarks = OnBothSides(LandmarksOfJaw())}, head)};
    const Mesh hyoid = Polygonise(Hyoid, {{-3, 150.3f, 2}, {3, 153.3f, 7.8f}}, min(cell, 0.1f));
    std::vector<Landmark> horns = Along(HyoidHorn, 2, 4, "Greater horn", 0.55f);
    horns.push_back(LesserHorn);
    for (Landmark& horn : horns) {
        horn.from += HyoidMiddle;
        horn.to += HyoidMiddle;
    }
    parts.push_back({.mesh = hyoid, .id = "01230010", .landmarks = OnBothSides(horns)});
    for (const TeethRow row : {TeethRow::Upper, TeethRow::Lower}) {
        for (int i = 0; i < TeethOfOneSide; ++i) {
            const vec3 neck = NeckOfTooth(i, row), reach(0.9f, 1.9f, 0.9f);
            const Mesh tooth = Polygonise([&](vec3 p) { return Tooth(p, i, row); },
                                          {neck - reach, neck + reach}, min(cell, 0.08f));
            AppendPair(parts, {tooth.Transformed(head), Tissue::Tooth,
                               PartId("0112", (row == TeethRow::Upper ? 110 : 210) + i * 10)});
        }
    }
    return parts;
}

} // namespace Drawing
