#include "authoring/drawing/body/Skin.h"

#include "authoring/drawing/body/FaceBed.h"
#include "authoring/drawing/body/ReproductiveOrgans.h"
#include "authoring/drawing/body/Skull.h"
#include "authoring/drawing/shapes/Parallel.h"

namespace Drawing {

namespace {

/// Closed lips with the line between them.
float Mouth(vec3 left) {
    static const Curve upperLip{
        {{0, -9.15f, 9.92f, 0.46f}, {1.0f, -9.1f, 9.62f, 0.44f}, {2.4f, -9.5f, 8.6f, 0.20f}}};
    static const Curve lowerLip{
        {{0, -10.1f, 9.66f, 0.54f}, {1.1f, -10.05f, 9.34f, 0.48f}, {2.3f, -9.65f, 8.6f, 0.20f}}};
    return Join(Around(left, upperLip, 8), Around(left, lowerLip, 8), 0.12f);
}

/// It stands off the head behind, with a rolled edge, and is hollow towards its canal.
float Ear(vec3 left) {
    static const Curve edge{{{0.2f, 0.5f, 1.25f, 0.20f},
                             {0.2f, 1.9f, 1.25f, 0.27f},
                             {0.2f, 2.75f, 0.2f, 0.28f},
                             {0.2f, 2.2f, -1.15f, 0.28f},
                             {0.2f, 0.6f, -1.5f, 0.26f},
                             {0.15f, -1.1f, -1.0f, 0.24f},
                             {0.05f, -2.4f, 0.1f, 0.34f},
                             {0, -2.3f, 0.8f, 0.26f}}};
    const vec3 q = TurnX(TurnZ(TurnY(left - vec3(7.85f, -4.1f, -1.5f), 32), 10), -8);
    const float shell = Join(Ellipsoid(q - vec3(-0.1f, 0.5f, 0), {0.34f, 2.5f, 1.65f}),
                             Ellipsoid(q - vec3(-0.1f, -1.9f, 0.5f), {0.3f, 0.9f, 0.8f}), 0.5f);
    const float ridge = Rod(q, {0.12f, 1.5f, -0.3f}, {0.12f, -1.2f, -0.45f}, 0.26f);
    const float ear = Join(Join(shell, Around(q, edge, 28), 0.2f), ridge, 0.3f);
    const float hollow = Ellipsoid(q - vec3(0.55f, -0.35f, 0.45f), {0.75f, 0.85f, 0.62f});
    return Join(Carve(ear, hollow, 0.2f), Ball(q - vec3(0.05f, -0.45f, 1.3f), 0.32f), 0.25f);
}

/// Closed lids over the eyeball, with the fold between them.
float Lids(vec3 left) {
    const vec3 q = left - EyeAt;
    const float line = q.y + 0.45f - 0.12f * q.x * q.x;
    const float fold = q.y - 0.85f + 0.16f * q.x * q.x; // above the upper lid
    const float lids = Ellipsoid(q - vec3(0, -0.05f, 0.1f), {1.55f, 1.25f, 1.82f});
    const float isFront = smoothstep(0.4f, 0.9f, q.z);
    return lids + isFront * (0.16f * std::exp(-line * line * 70) + 0.10f * std::exp(-fold * fold * 40));
}

/// Muscles, fat and skin over the bones of the face, thinnest over the nose.
float FaceSkin(vec3 p, vec3 left) {
    const float cover = mix(0.58f, 0.24f, smoothstep(8.9f, 9.8f, p.z) * smoothstep(-8.6f, -7.9f, p.y));
    const float jawMuscle = Ellipsoid(left - vec3(4.7f, -8.0f, 2.9f), {1.75f, 3.5f, 2.9f});
    const float belowCheekbone = Ellipsoid(left - vec3(4.75f, -6.6f, 4.7f), {1.65f, 2.2f, 2.3f});
    const float temple = Ellipsoid(left - vec3(5.3f, -2.8f, 3.0f), {1.65f, 3.6f, 3.2f});
    const float floor = Ellipsoid(p - vec3(0, -11.0f, 4.4f), {3.8f, 2.0f, 4.2f});
    const float face =
        Join(Join(Join(FaceBed(p) - cover, temple, 1.4f), min(jawMuscle, belowCheekbone), 1.4f), floor, 1.2f);
    const float nostril = Ellipsoid(left - vec3(0.5f, -7.85f, 9.95f), {0.22f, 0.34f, 0.36f});
    const float socket = Ellipsoid(left - vec3(3.25f, -3.5f, 9.5f), {1.9f, 1.4f, 1.2f});
    const float withLids = Join(Carve(Carve(face, nostril, 0.12f), socket, 0.7f), Lids(left), 0.25f);
    const float apart = left.y + 9.62f + 0.03f * left.x * left.x; // where the lips meet
    const float between = 0.14f * std::exp(-apart * apart * 34) * smoothstep(2.7f, 2.2f, left.x);
    return Join(withLids, Mouth(left), 0.4f) + between * smoothstep(7.5f, 8.3f, left.z);
}

// What needs more points than the rest.
bool HasFeatures(vec3 left) { return left.y < 0.5f && left.z > -5 && (left.z > 5.5f || left.x > 6.8f); }
bool IsLidOrLip(vec3 left) { return left.x < 4.8f && left.z > 7 && left.y > -11 && left.y < -2; }

} // namespace

float HeadSkin(vec3 p) {
    const vec3 left = OnLeft(p);
    if (const float about = Ellipsoid(p - vec3(0, -3, 0.5f), {9.5f, 12.5f, 13.0f}); about > 3)
        return about;
    const float head =
        Join(Braincase(p) - 0.9f, Ellipsoid(p - vec3(0, -4.5f, 1.6f), {6.4f, 5.6f, 6.0f}), 2.0f);
    return Join(Join(head, FaceSkin(p, left), 1.0f), Ear(left), 0.7f);
}

float HeadAndNeckSkin(vec3 p) {
    return Join(HeadSkin(p), Rod(p, {0, -8, -1.5f}, {0, -24, -3}, 5.6f, 6.0f), 2.2f);
}

float Skin(vec3 p, Sex sex) {
    float figure = Figure(p, sex);
    if (sex == Sex::Male && p.y > 70 && p.y < 95)
        figure = Join(figure, MaleGenitalSkin(p), 1.2f);
    return p.y < 145 ? figure : Join(HeadSkin(p - HeadAt), figure, 2.2f);
}

float SkinOfBoth(vec3 p) { return max(Skin(p, Sex::Male), Skin(p, Sex::Female)); }

vec3 OutOfSkin(vec3 p) {
    return SlopeOf([](vec3 at) { return Skin(at, Sex::Male); }, p);
}

vec3 MovedBelowSkin(vec3 p, float depth, Sex sex) {
    for (int i = 0; i < 6; ++i) {
        if (const float above = Skin(p, sex) + depth; above > 0)
            p -= OutOfSkin(p) * above;
    }
    return p;
}

bool IsHead(vec3 p) { return p.y > HeadAt.y - 15; }

Mesh MakeSkin(float cell, Sex sex) {
    Mesh mesh =
        Polygonise([sex](vec3 p) { return Skin(p, sex); }, {{-42, -1.5f, -17}, {42, 178, 20}}, cell, 3.0f);
    mesh.Polish(4);
    mesh.Refine([](vec3 p) { return IsHead(p) && HasFeatures(OnLeft(p - HeadAt)); });
    mesh.Refine([](vec3 p) { return IsHead(p) && IsLidOrLip(OnLeft(p - HeadAt)); });
    Parallel(int(mesh.points.size()), [&](int i) {
        vec3& point = mesh.points[std::size_t(i)];
        if (IsHead(point))
            point = Onto([sex](vec3 p) { return Skin(p, sex); }, point, 0);
    });
    mesh.Polish(1);
    mesh.SmoothNormals();
    return mesh;
}

} // namespace Drawing
