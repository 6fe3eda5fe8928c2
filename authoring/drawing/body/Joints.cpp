#include "authoring/drawing/body/Joints.h"

#include "authoring/drawing/body/Arms.h"
#include "authoring/drawing/body/Band.h"
#include "authoring/drawing/body/Femur.h"
#include "authoring/drawing/body/Forearm.h"
#include "authoring/drawing/body/Hand.h"
#include "authoring/drawing/body/HipBone.h"
#include "authoring/drawing/body/Legs.h"
#include "authoring/drawing/body/Ligaments.h"
#include "authoring/drawing/body/MuscleSheet.h"
#include "authoring/drawing/body/Pelvis.h"
#include "authoring/drawing/body/Skeleton.h"
#include "authoring/drawing/body/SpineLigaments.h"
#include "authoring/drawing/body/Tendons.h"
#include "authoring/drawing/body/TrunkMuscles.h"
#include "authoring/drawing/shapes/Strand.h"

namespace Drawing {

namespace {

/// A band on the left side; its points tell half its width.
struct Strip {
    const char* id;
    float (*bones)(vec3 p);
    float halfThickness;
    vec3 widthTowards;
    Curve course;
};

constexpr vec3 ToLeft(1, 0, 0), Upwards(0, 1, 0), ToFront(0, 0, 1);

const Strip Strips[] = {
    // The knee.
    {"02720060",
     BonesOfKnee,
     0.20f,
     ToFront,
     {{{12.85f, 50.3f, -1.3f, 0.32f},
       {13.05f, 49.1f, -1.65f, 0.27f},
       {13.2f, 47.4f, -2.2f, 0.25f},
       {13.15f, 45.2f, -2.9f, 0.27f},
       {12.8f, 43.4f, -3.3f, 0.32f}}}},
    // The hip and the pelvis.
    {"02520050", FromBones, 0.16f, Upwards, InguinalLigament()},
    // The shoulder.
    {"02620070",
     FromBones,
     0.10f,
     Upwards,
     {{{3.1f, 143.3f, 7.15f, 0.60f}, {2.2f, 142.5f, 6.95f, 0.65f}, {1.3f, 141.6f, 6.35f, 0.50f}}}},
};

Part ToPart(const Strip& strip) {
    const auto course = [&](float across, float along) {
        const vec4 middle = strip.course.At(along);
        const vec3 way = strip.course.Direction(along);
        const vec3 aside = normalize(strip.widthTowards - way * dot(way, strip.widthTowards));
        return vec3(middle) + aside * ((2 * across - 1) * middle.w);
    };
    const float flatness = strip.course.At(0.5f).w / strip.halfThickness;
    return MakeBand(strip.id, {.course = course,
                               .bones = strip.bones,
                               .thickness = 2 * strip.halfThickness,
                               .acrossPieces = int(clamp(flatness, 1.0f, 6.0f))});
}

/// The ligaments that cross within the knee: from the tibia to the inner sides of the femur's wheels. The
/// points tell half their width.
struct Cruciate {
    const char* id;
    float halfThickness;
    Curve course;
};

const Cruciate Cruciates[] = {{"02720030",
                               0.30f,
                               {{{8.75f, 46.2f, 0.3f, 0.50f},
                                 {9.0f, 46.9f, -0.6f, 0.46f},
                                 {9.3f, 47.8f, -1.5f, 0.44f},
                                 {10.2f, 48.9f, -2.2f, 0.52f}}}},
                              {"02720040",
                               0.33f,
                               {{{9.1f, 44.6f, -3.1f, 0.52f},
                                 {9.05f, 46.3f, -3.75f, 0.50f},
                                 {8.8f, 47.8f, -2.6f, 0.46f},
                                 {7.8f, 48.8f, -0.9f, 0.52f}}}}};

/// It spreads where it comes out of the bones.
Part MakeCruciate(const Cruciate& form) {
    constexpr int Pieces = 16;
    constexpr float Fillet = 0.3f;
    constexpr float Reach = 0.15f, Depth = 0.25f; // of its foot, around the cord and into the bone
    const auto aside = [&](float along) {         // it turns on its way
        const vec3 towards = mix(ToLeft, ToFront, along), way = form.course.Direction(along);
        return normalize(towards - way * dot(way, towards));
    };
    std::vector<Section> sections;
    for (int i = 0; i <= Pieces; ++i) {
        const float along = float(i) / Pieces;
        const vec4 middle = form.course.At(along);
        sections.push_back(
            {vec3(middle), cross(form.course.Direction(along), aside(along)), middle.w, form.halfThickness});
    }
    const Strand cord(sections);
    const auto shape = [&](vec3 p) {
        const float from = cord.NearestTo(p).distance, bones = BonesOfKnee(p);
        const float foot = Overlap(from - Reach, -bones - Depth, 0.1f);
        return Overlap(Join(from, bones + 0.15f, Fillet), foot, 0.1f);
    };
    const Bounds room{{7, 44, -5}, {11, 50, 2}};
    Part part{Polygonise(shape, room, 0.1f), Tissue::Ligament, form.id};
    part.mesh.DropCrumbs();
    part.mesh.Polish(3);
    for (const vec3& point : part.mesh.points) {
        float nearest = 1e9f, across = 0;
        for (int i = 0; i <= Pieces; ++i) {
            const vec3 away = point - sections[std::size_t(i)].middle;
            if (length(away) < nearest) {
                nearest = length(away);
                across = dot(away, aside(float(i) / Pieces));
            }
        }
        part.fibres.push_back(3 * (across + 1));
        part.paint.push_back(
            vec4(vec3(FibreColor), mix(0.2f, 0.75f, smoothstep(0.0f, 0.4f, BonesOfKnee(point)))));
    }
    return part;
}

/// Holds the head of the radius: from the ulna around it and back to the ulna.
Part AroundRadius() {
    const std::vector<LooseBone> forearm = BonesOfForearm(1);
    const auto ulna = std::ranges::find(forearm, "01620050", &LooseBone::id);
    const auto bones = [toHand = glm::inverse(BelowElbow()), &ulna](vec3 p) {
        return ulna->shape(vec3(toHand * vec4(p, 1)));
    };
    const auto course = [](float across, float along) {
        constexpr vec3 Middle(-1.75f, -26.62f, 0.15f); // in the space in which a hand is made
        const float open = 2 * std::abs(along - 0.5f), angle = Pi * (1 + 1.56f * (along - 0.5f));
        const float radius = 1.17f + 0.35f * smoothstep(0.8f, 1.0f, open);
        const vec3 out(std::cos(angle), 0, std::sin(angle));
        return vec3(BelowElbow() * vec4(Middle + out * radius + Upwards * (0.8f * (across - 0.5f)), 1));
    };
    return MakeBand("02620050", {.course = course,
                                 .bones = bones,
                                 .thickness = 0.16f,
                                 .spread = 0,
                                 .acrossPieces = 4,
                                 .alongPieces = 24});
}

/// A crescent that fills the wedge between the thigh bone's wheel and the tibia, thin inside and thick
/// outside. Its horns point to the middle of the knee.
struct Meniscus {
    const char* id;
    vec2 middle, outer, inner; // to the left, to the front
    float towardsMiddle, opening;
};

constexpr Meniscus Menisci[] = {{"02720010", {7.25f, -1.45f}, {2.30f, 2.66f}, {1.20f, 1.70f}, 1, 1.15f},
                                {"02720020", {10.95f, -1.55f}, {2.06f, 2.38f}, {1.15f, 1.35f}, -1, 0.45f}};

Mesh MakeMeniscus(const Meniscus& form) {
    constexpr float Bottom = 46.5f, Top = 47.35f;
    const auto shape = [&](vec3 p) {
        const vec2 q = vec2(p.x, p.z) - form.middle;
        const float up = p.y - 46.9f; // its outer side is round
        const float outside = (length(q / form.outer) - 1) * form.outer.x + 0.06f + 0.45f * up * up,
                    hole = (length(q / form.inner) - 1) * form.inner.x;
        const float gate = max(std::abs(q.y) - form.opening, -q.x * form.towardsMiddle);
        const float ring = Overlap(outside, -Join(hole, gate, 0.5f), 0.12f);
        // It climbs from its thin inner edge to the rim.
        const float slope = 0.85f * (p.y - mix(Bottom + 0.15f, Top, Saturate(1 + 0.9f * outside)));
        const float crescent = Overlap(ring, max(slope, Bottom - p.y), 0.5f);
        return Carve(crescent, Femur(p) - 0.01f, 0.15f);
    };
    const vec3 middle(form.middle.x, 47.0f, form.middle.y), reach(2.6f, 1.1f, 3.0f);
    Mesh mesh = Polygonise(shape, {middle - reach, middle + reach}, 0.10f, 2.0f);
    mesh.DropCrumbs();
    mesh.Polish(8);
    return mesh;
}

/// Fills the gap in front, as high and deep as the bones' faces.
Mesh BetweenHipBones() {
    const auto shape = [](vec3 p) {
        const vec3 left = OnLeft(p);
        const vec2 q(p.y - 88.6f, p.z - 4.85f - 0.22f * (p.y - 88.6f)); // its upper end leans forwards
        const vec2 share = glm::abs(q / vec2(1.85f, 0.62f));
        const float outline =
            (std::pow(std::pow(share.x, 3.0f) + std::pow(share.y, 3.0f), 1 / 3.0f) - 1) * 0.62f;
        return Carve(Plate(outline, left.x - 1.2f, 0.3f), HipBone(left) + 0.15f, 0.05f);
    };
    Mesh disc = Polygonise(shape, {{-1.4f, 84.5f, 2}, {1.4f, 92.5f, 7.5f}}, 0.11f);
    disc.DropCrumbs();
    disc.Polish(4);
    return disc;
}

/// It sits on the socket's edge, broad there, and leans over the ball with a narrow edge.
Mesh LipOfHip() {
    constexpr int Around = 64;
    const std::vector<vec2> section = Rounded( // away from the axis, and along it out of the socket
        {{2.95f, 0.30f},
         {3.22f, 0.30f},
         {3.16f, 0.80f},
         {2.78f, 1.34f},
         {2.52f, 1.42f},
         {2.55f, 0.98f},
         {2.62f, 0.64f},
         {2.95f, 0.30f}});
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

/// A loose sleeve from the socket's edge to the neck of the upper arm's bone, with folds below and three
/// stronger bands before the joint.
Part CapsuleOfShoulder() {
    const vec3 ball(18.4f, 141.5f, -2.0f), toSocket = normalize(vec3(-0.74f, -0.10f, -0.66f)),
                                           toArm = normalize(vec3(0.62f, -0.75f, 0.22f));
    const Shape bed = [&](vec3 p) {
        return Join(BonesOfShoulder().Distance(p), Rod(p, ball, ball + toSocket * 2.7f, 2.3f, 1.65f), 0.6f) -
               0.05f;
    };
    const auto course = [&](float across, float along) {
        const vec3 axis = normalize(mix(toSocket, -toArm, across));
        const vec3 front = normalize(cross(axis, vec3(0, 1, 0))), up = cross(front, axis);
        const float angle = 2 * Pi * along;
        const vec3 middle = mix(ball + toSocket * 2.8f, ball + toArm * 1.5f, across);
        const float radius = mix(1.7f, 2.4f, smoothstep(0.0f, 0.4f, across));
        return middle + (up * std::cos(angle) + front * std::sin(angle)) * radius;
    };
    LaidMuscle laid = LayOn(
        bed, {.course = course, .thickness = 0.10f, .isRing = true, .acrossPieces = 12, .alongPieces = 56});
    for (std::size_t i = 0; i < laid.mesh.points.size() / 2; ++i) { // the outer face
        const float across = laid.places[i].x, along = laid.places[i].y;
        float height = 0.16f * Hill(along, 0.5f, 0.14f) * (1 + std::cos(90 * along));
        for (const float band : {0.63f, 0.74f, 0.85f})
            height += 0.26f * Hill(along, band - 0.05f * across, 0.028f);
        laid.mesh.points[i] += laid.mesh.normals[i] * (height * std::sin(Pi * across));
    }
    const auto bones = [](vec3 p) { return BonesOfShoulder().Distance(p); };
    for (std::size_t i = 0; i < laid.mesh.points.size(); ++i) { // around the socket it holds on to the blade
        vec3& point = laid.mesh.points[i];
        const float away = Saturate(1 - laid.places[i].x / 0.35f);
        point = mix(point, Onto(bones, point, -0.05f), away * away);
    }
    laid.mesh.SmoothNormals();
    Part capsule{std::move(laid.mesh), Tissue::Ligament, "02620220"};
    for (const vec2& place : laid.places) { // its fibres run from bone to bone, and are lost in these
        capsule.fibres.push_back(30 * std::abs(place.y - 0.5f));
        capsule.paint.push_back(
            vec4(vec3(FibreColor), 0.75f * smoothstep(0.5f, 0.36f, std::abs(place.x - 0.5f))));
    }
    return capsule;
}

} // namespace

Parts MakeJoints(float cell) {
    Parts joints;
    for (const Strip& strip : Strips)
        AppendPair(joints, ToPart(strip));
    for (const Cruciate& cruciate : Cruciates)
        AppendPair(joints, MakeCruciate(cruciate));
    for (const Meniscus& meniscus : Menisci)
        AppendPair(joints, {MakeMeniscus(meniscus), Tissue::Cartilage, meniscus.id});
    AppendPair(joints, AroundRadius());
    AppendPair(joints, {LipOfHip(), Tissue::Cartilage, "02520010"});
    AppendPair(joints, CapsuleOfShoulder());

    joints.push_back({BetweenHipBones(), Tissue::Cartilage, "02530010"});
    Append(joints, MakeBroadLigaments());
    Append(joints, MakeSpineLigaments());
    for (Part& part : joints) {
        if (part.tissue == Tissue::Ligament && part.paint.empty())
            Paint(part, [](vec3) { return FibreColor; });
    }
    return joints;
}

} // namespace Drawing
