#include "authoring/drawing/body/Joints.h"

#include "authoring/drawing/body/Arms.h"
#include "authoring/drawing/body/Femur.h"
#include "authoring/drawing/body/Hand.h"
#include "authoring/drawing/body/Ligaments.h"
#include "authoring/drawing/body/MuscleSheet.h"
#include "authoring/drawing/body/Pelvis.h"
#include "authoring/drawing/body/SpineLigaments.h"
#include "authoring/drawing/body/Tendons.h"

namespace Drawing {

namespace {

/// A band on the left side; its points tell half its width.
struct Band {
    const char* id;
    Tissue tissue;
    float halfThickness;
    vec3 widthTowards;
    Curve course;
};

constexpr vec3 ToLeft(1, 0, 0), Upwards(0, 1, 0), ToFront(0, 0, 1);

const Band Bands[] = {
    // The knee.
    {"02720030",
     Tissue::Ligament,
     0.32f,
     ToLeft,
     {{{8.9f, 46.2f, 0.2f, 0.50f}, {9.4f, 47.6f, -1.2f, 0.42f}, {10.1f, 49.2f, -2.5f, 0.55f}}}},
    {"02720040",
     Tissue::Ligament,
     0.36f,
     ToLeft,
     {{{9.1f, 44.9f, -3.2f, 0.55f}, {8.7f, 47.0f, -2.6f, 0.46f}, {8.0f, 48.7f, -0.8f, 0.60f}}}},
    {"02720060",
     Tissue::Ligament,
     0.20f,
     ToFront,
     {{{13.0f, 50.6f, -1.3f, 0.32f}, {13.3f, 47.0f, -2.3f, 0.28f}, {13.0f, 43.9f, -3.3f, 0.32f}}}},
    {"02720070",
     Tissue::Ligament,
     0.24f,
     ToLeft,
     {{{9.3f, 48.8f, 3.55f, 0.80f},
       {9.3f, 47.7f, 3.62f, 1.15f},
       {9.35f, 46.5f, 3.34f, 1.20f},
       {9.4f, 44.2f, 2.40f, 1.10f},
       {9.45f, 42.6f, 1.74f, 0.95f},
       {9.45f, 41.4f, 1.30f, 0.70f}}}},
    {"02720080",
     Tissue::Ligament,
     0.07f,
     ToLeft,
     {{{11.2f, 40.5f, -2.7f, 0.75f},
       {10.9f, 33.0f, -2.7f, 1.05f},
       {10.3f, 22.0f, -2.9f, 0.90f},
       {9.9f, 13.0f, -2.9f, 0.40f}}}},
    // The ankle.
    {"02720090",
     Tissue::Ligament,
     0.16f,
     ToFront,
     {{{6.1f, 7.8f, -2.4f, 0.80f}, {6.2f, 6.2f, -2.2f, 1.20f}, {6.9f, 4.3f, -1.7f, 1.50f}}}},
    {"02720190",
     Tissue::Ligament,
     0.14f,
     Upwards,
     {{{11.2f, 6.4f, -2.6f, 0.45f}, {10.9f, 6.0f, -1.4f, 0.45f}, {9.8f, 5.8f, -0.2f, 0.45f}}}},
    {"02720110",
     Tissue::Ligament,
     0.16f,
     ToFront,
     {{{11.3f, 6.2f, -3.2f, 0.35f}, {11.0f, 4.8f, -4.0f, 0.35f}, {10.3f, 3.2f, -4.8f, 0.40f}}}},
    // The hip and the pelvis.
    {"02520050",
     Tissue::Ligament,
     0.16f,
     Upwards,
     {{{12.4f, 98.3f, 5.5f, 0.35f}, {7.6f, 93.8f, 6.6f, 0.40f}, {2.3f, 90.6f, 6.0f, 0.40f}}}},
    // The shoulder.
    {"02620070",
     Tissue::Ligament,
     0.10f,
     Upwards,
     {{{3.1f, 143.3f, 7.15f, 0.60f}, {2.2f, 142.5f, 6.95f, 0.65f}, {1.3f, 141.6f, 6.35f, 0.50f}}}},
    {"02620080",
     Tissue::Ligament,
     0.16f,
     ToLeft,
     {{{3.5f, 141.4f, 5.5f, 0.55f}, {4.0f, 142.1f, 5.9f, 0.55f}, {4.5f, 142.8f, 6.3f, 0.60f}}}},
    {"02620090",
     Tissue::Ligament,
     0.12f,
     ToFront,
     {{{15.9f, 145.82f, -0.7f, 0.60f}, {17.2f, 145.64f, -1.5f, 0.75f}, {18.5f, 145.32f, -2.5f, 0.60f}}}},
    {"02620190",
     Tissue::Ligament,
     0.18f,
     ToFront,
     {{{13.7f, 143.7f, -1.6f, 0.60f}, {13.5f, 144.3f, -0.5f, 0.65f}, {13.7f, 144.9f, 0.5f, 0.70f}}}},
    {"02620010",
     Tissue::Ligament,
     0.14f,
     ToFront,
     {{{15.0f, 143.9f, 0.4f, 0.75f}, {16.5f, 144.7f, -0.7f, 0.60f}, {18.0f, 145.2f, -1.9f, 0.45f}}}},
};

/// These lie in the space in which a hand is made.
const Band BandsOfArm[] = {
    {"02620020",
     Tissue::Ligament,
     0.06f,
     ToLeft,
     {{{0.75f, -5.8f, -0.05f, 0.55f},
       {0.45f, -8.0f, -0.05f, 0.95f},
       {0.18f, -13.0f, -0.12f, 1.05f},
       {-0.02f, -17.0f, -0.18f, 1.02f},
       {-0.32f, -20.5f, -0.10f, 0.88f},
       {-0.55f, -22.8f, 0.08f, 0.55f}}}},
    {"02620030",
     Tissue::Ligament,
     0.14f,
     ToFront,
     {{{2.85f, -29.6f, -0.3f, 0.35f}, {2.45f, -28.0f, 0.0f, 0.65f}, {1.95f, -26.4f, 0.2f, 0.85f}}}},
    {"02620040",
     Tissue::Ligament,
     0.14f,
     ToFront,
     {{{-2.45f, -29.0f, -0.3f, 0.30f}, {-2.75f, -27.9f, 0.0f, 0.50f}, {-2.90f, -26.7f, 0.15f, 0.70f}}}},
    {"02620060",
     Tissue::Ligament,
     0.08f,
     Upwards,
     {{{2.05f, -1.15f, 1.60f, 0.70f},
       {1.10f, -1.20f, 2.00f, 0.85f},
       {-0.40f, -1.20f, 2.05f, 0.90f},
       {-1.75f, -1.05f, 1.70f, 0.65f}}}},
};

Part ToPart(const Band& band) {
    const auto size = [&](float t) { // its ends are flat and grow into the bones
        const float thick = mix(0.4f, 1.0f, smoothstep(0.0f, 0.16f, min(t, 1 - t)));
        return vec2(band.course.At(t).w, band.halfThickness * thick);
    };
    const auto towards = [&](float) { return band.widthTowards; };
    return {Sweep(band.course, {size, towards, 40, 20, 2.5f}), band.tissue, band.id};
}

/// A ring around an axis, closed by its own ends.
Mesh Ring(vec3 middle, vec3 axis, float radius, float thickness) {
    const vec3 side = normalize(cross(axis, vec3(0.3f, 0.5f, 0.8f))), up = cross(axis, side);
    Curve ring;
    constexpr int Pieces = 24;
    for (int i = 0; i <= Pieces; ++i) {
        const float angle = 2 * Pi * float(i) / Pieces;
        ring.points.push_back(
            vec4(middle + (side * std::cos(angle) + up * std::sin(angle)) * radius, thickness));
    }
    return Tube(ring, 28, 8);
}

/// A crescent that fills the wedge between the thigh bone's wheel and the tibia, thin inside and thick
/// outside. Its horns point to the middle of the knee.
struct Meniscus {
    const char* id;
    vec2 middle, outer, inner; // to the left, to the front
    float towardsMiddle, opening;
};

constexpr Meniscus Menisci[] = {{"02720010", {7.25f, -1.45f}, {2.12f, 2.66f}, {1.20f, 1.70f}, 1, 1.15f},
                                {"02720020", {10.95f, -1.55f}, {2.06f, 2.38f}, {1.15f, 1.35f}, -1, 0.45f}};

Mesh MakeMeniscus(const Meniscus& form) {
    constexpr float Bottom = 46.5f, Top = 47.22f;
    const auto shape = [&](vec3 p) {
        const vec2 q = vec2(p.x, p.z) - form.middle;
        // Its outer side is rounded and leans outwards.
        const float outside = (length(q / form.outer) - 1) * form.outer.x + 0.3f * max(p.y - 46.85f, 0.0f),
                    hole = (length(q / form.inner) - 1) * form.inner.x;
        const float gate = max(std::abs(q.y) - form.opening, -q.x * form.towardsMiddle);
        const float ring = Overlap(outside, -Join(hole, gate, 0.5f), 0.12f);
        const float crescent = Overlap(ring, max(p.y - Top, Bottom - p.y), 0.15f);
        return Carve(crescent, Femur(p) - 0.01f, 0.04f);
    };
    const vec3 middle(form.middle.x, 46.8f, form.middle.y), reach(2.6f, 0.9f, 3.0f);
    Mesh mesh = Polygonise(shape, {middle - reach, middle + reach}, 0.10f, 2.0f);
    mesh.DropCrumbs();
    mesh.Polish(4);
    return mesh;
}

/// It sits on the socket's edge, broad there, and leans over the ball with a narrow edge.
Mesh LipOfHip() {
    constexpr int Around = 64;
    const std::vector<vec2> section = Rounded( // away from the axis, and along it out of the socket
        {{2.70f, 0.30f},
         {3.20f, 0.30f},
         {3.16f, 0.80f},
         {2.78f, 1.34f},
         {2.52f, 1.42f},
         {2.58f, 0.95f},
         {2.70f, 0.30f}});
    const vec3 side = normalize(cross(OutOfSocket, vec3(0, 1, 0))), up = cross(side, OutOfSocket);
    const std::uint32_t count = std::uint32_t(section.size()) - 1;
    Mesh lip;
    for (std::uint32_t i = 0; i < Around; ++i) {
        const float angle = 2 * Pi * float(i) / Around;
        const vec3 away = side * std::cos(angle) + up * std::sin(angle);
        for (std::uint32_t k = 0; k < count; ++k) {
            lip.points.push_back(HipJoint + away * section[k].x + OutOfSocket * section[k].y);
            const std::uint32_t next = (i + 1) % Around * count, here = i * count, after = (k + 1) % count;
            lip.triangles.push_back({here + k, here + after, next + after});
            lip.triangles.push_back({here + k, next + after, next + k});
        }
    }
    lip.SmoothNormals();
    return lip;
}

/// Holds the tendons to the back of the wrist; in the space in which a hand is made.
Mesh OverWrist() {
    const Shape bed = [](vec3 p) { // with the tendons, which lie side by side on the bones
        const vec2 q = glm::abs(vec2(p.x, p.z) / vec2(2.50f, 1.66f));
        const float tendons = (std::pow(std::pow(q.x, 3.0f) + std::pow(q.y, 3.0f), 1 / 3.0f) - 1) * 1.66f;
        return min(HandBones(p) - 0.10f, max(tendons, p.z));
    };
    const std::vector<vec3> upper = {{-2.4f, -5.2f, 0.8f}, {-2.2f, -5.1f, -0.8f}, {-0.5f, -4.7f, -1.7f},
                                     {1.2f, -4.1f, -1.5f}, {2.3f, -3.5f, -0.4f},  {2.1f, -3.2f, 0.6f}};
    std::vector<vec3> lower = upper;
    for (vec3& place : lower)
        place += vec3(0.1f, 2.1f, 0);
    return LayOn(
               bed,
               {.course = Through({upper, lower}), .thickness = 0.08f, .acrossPieces = 8, .alongPieces = 18})
        .mesh;
}

/// A loose sleeve from the socket's edge to the neck of the upper arm's bone.
Mesh CapsuleOfShoulder() {
    const vec3 ball(18.4f, 141.5f, -2.0f), toSocket = normalize(vec3(-0.74f, -0.10f, -0.66f)),
                                           toArm = normalize(vec3(0.62f, -0.75f, 0.22f));
    const Shape bed = [&](vec3 p) {
        return Join(BonesOfShoulder().Distance(p), Rod(p, ball, ball + toSocket * 2.7f, 2.3f, 1.65f), 0.6f);
    };
    const auto course = [&](float across, float along) {
        const vec3 axis = normalize(mix(toSocket, -toArm, across));
        const vec3 front = normalize(cross(axis, vec3(0, 1, 0))), up = cross(front, axis);
        const float angle = 2 * Pi * along;
        const vec3 middle = mix(ball + toSocket * 2.8f, ball + toArm * 1.3f, across);
        const float radius = mix(1.7f, 2.4f, smoothstep(0.0f, 0.4f, across));
        return middle + (up * std::cos(angle) + front * std::sin(angle)) * radius;
    };
    return LayOn(
               bed,
               {.course = course, .thickness = 0.10f, .isRing = true, .acrossPieces = 10, .alongPieces = 32})
        .mesh;
}

} // namespace

Parts MakeJoints(float cell) {
    Parts joints;
    for (const Band& band : Bands)
        AppendPair(joints, ToPart(band));
    for (const Band& band : BandsOfArm) {
        const Part part = ToPart(band);
        AppendPair(joints, {part.mesh.Transformed(BelowElbow()), part.tissue, part.id});
    }
    for (const Meniscus& meniscus : Menisci)
        AppendPair(joints, {MakeMeniscus(meniscus), Tissue::Cartilage, meniscus.id});
    const Mesh aroundRadius = Ring({-1.75f, -26.6f, 0.15f}, Upwards, 1.16f, 0.18f);
    AppendPair(joints, {aroundRadius.Transformed(BelowElbow()), Tissue::Ligament, "02620050"});
    AppendPair(joints, {LipOfHip(), Tissue::Cartilage, "02520010"});
    AppendPair(joints, {OverWrist().Transformed(BelowElbow()), Tissue::Ligament, "02620210"});
    AppendPair(joints, {CapsuleOfShoulder(), Tissue::Ligament, "02620220"});

    const auto symphysis = [](vec3 p) { return Ellipsoid(p - vec3(0, 88.4f, 4.9f), {0.62f, 2.0f, 1.0f}); };
    const Mesh disc = Polygonise(symphysis, {{-1, 86, 3.5f}, {1, 91, 6.3f}}, min(cell, 0.12f));
    joints.push_back({disc, Tissue::Cartilage, "02530010"});
    Append(joints, MakeBroadLigaments());
    Append(joints, MakeSpineLigaments());
    for (Part& part : joints) {
        if (part.tissue == Tissue::Ligament && part.paint.empty())
            Paint(part, [](vec3) { return FibreColor; });
    }
    return joints;
}

} // namespace Drawing
