#include "authoring/drawing/body/Skin.h"

#include "authoring/drawing/body/Face.h"
#include "authoring/drawing/body/Relief.h"
#include "authoring/drawing/body/ReproductiveOrgans.h"
#include "authoring/drawing/body/Skull.h"
#include "authoring/drawing/shapes/Parallel.h"

namespace Drawing {

namespace {

/// It stands off the head behind, with a rolled edge, and is hollow towards its canal.
float Ear(vec3 left) {
    static const Wire rim({{{0.12f, -0.1f, 0.85f, 0.16f},
                            {0.2f, 0.7f, 1.35f, 0.19f},
                            {0.2f, 1.9f, 1.2f, 0.23f},
                            {0.2f, 2.72f, 0.2f, 0.25f},
                            {0.2f, 2.2f, -1.1f, 0.25f},
                            {0.2f, 0.6f, -1.5f, 0.23f},
                            {0.15f, -1.1f, -1.05f, 0.19f},
                            {0.05f, -2.1f, -0.35f, 0.16f}}},
                          48);
    static const Wire fold({{{0.22f, -1.35f, 0.35f, 0.20f},
                             {0.25f, -1.05f, -0.35f, 0.22f},
                             {0.32f, 0.1f, -0.72f, 0.24f},
                             {0.3f, 1.0f, -0.5f, 0.22f},
                             {0.2f, 1.9f, 0.1f, 0.16f}}},
                           30);
    constexpr float Larger = 1.1f;
    const vec3 q = TurnX(TurnZ(TurnY(left - vec3(7.75f, -4.35f, -1.25f), 30), 8), -8) / Larger;
    const float room = Box(q - vec3(0.1f, 0, 0), {0.95f, 3.3f, 2.1f}, 0.3f);
    if (room > 2.5f)
        return room * Larger;
    const float shell = Join(Ellipsoid(q - vec3(-0.1f, 0.5f, 0), {0.30f, 2.5f, 1.65f}),
                             Ellipsoid(q - vec3(0.02f, -2.1f, 0.35f), {0.28f, 0.85f, 0.72f}), 0.5f);
    const float fork = Rod(q, {0.3f, 0.9f, -0.5f}, {0.12f, 1.1f, 0.7f}, 0.2f, 0.14f);
    const float edge = rim.Distance(q), ridges = min(Join(fold.Distance(q), fork, 0.25f), edge);
    const float hollow = Join(Ellipsoid(q - vec3(0.6f, -0.3f, 0.35f), {0.85f, 0.9f, 0.72f}),
                              Rod(q, {0.3f, -0.45f, 0.7f}, {-0.8f, -0.3f, 0.9f}, 0.28f), 0.3f);
    const float ear = Join(Carve(Join(shell, ridges, 0.25f), hollow, 0.25f), edge, 0.1f);
    const float flap = Ellipsoid(q - vec3(0.12f, -0.5f, 1.25f), {0.26f, 0.46f, 0.3f}); // before the canal
    // Thin shapes seem to be nearer than they are.
    return Overlap(Join(ear, flap, 0.2f), room, 0.5f) * Larger;
}

constexpr Stroke NeckStrokes[] = {
    {{5.9f, 156.0f, 2.2f}, {4.6f, 151.0f, 5.0f}, 0.9f, 0.15f, 0.10f}, // the muscle that turns the head
    {{4.6f, 151.0f, 5.0f}, {3.0f, 147.5f, 5.9f}, 0.8f, 0.25f, 0.10f},
    {{3.0f, 147.5f, 5.9f}, {1.7f, 144.6f, 6.9f}, 0.7f, 0.30f, 0.10f},
    {{5.7f, 153.7f, 3.3f}, {5.7f, 154.9f, 1.8f}, 1.0f, 0.14f},   // the gland behind the jaw
    {{1.9f, 149.5f, 6.2f}, {1.2f, 146.5f, 6.4f}, 0.8f, -0.20f},  // between it and the windpipe
    {{0, 145.2f, 6.8f}, {0, 144.4f, 7.0f}, 0.8f, -0.60f},        // the notch above the breastbone
    {{6.0f, 147.0f, 3.2f}, {10.0f, 147.0f, 0.6f}, 1.4f, -0.50f}, // above the collarbone
    {{8.0f, 141.8f, 7.6f}, {11.0f, 142.2f, 6.6f}, 1.3f, -0.30f}, // below it
    {{0, 150.4f, 6.6f}, {0, 149.4f, 6.7f}, 0.8f, 0.05f, 0.32f},  // larynx
};

/// A space in which head, hands and feet are larger, so that they get more points than the rest.
namespace Enlarged {

struct Zone {
    float height, times; // between two of them it changes evenly
};
constexpr Zone Zones[] = {{-5, 2},    {8, 2},   {18, 1},  {62, 1},     {68, 1.8f},
                          {84, 1.8f}, {102, 1}, {139, 1}, {153.5f, 3}, {185, 3}};

/// A place in the body, and how much larger it is here.
struct Place {
    vec3 inBody;
    float times;
};

Place At(vec3 p) {
    float start = Zones[0].height; // of a zone, in this space
    for (std::size_t i = 0; i + 1 < std::size(Zones); ++i) {
        const Zone &from = Zones[i], &to = Zones[i + 1];
        const float band = to.height - from.height, end = start + band * (from.times + to.times) / 2;
        if (p.y < end || i + 2 == std::size(Zones)) {
            const float growth = (to.times - from.times) / band, up = p.y - start;
            const float times =
                growth == 0 ? from.times : std::sqrt(max(from.times * from.times + 2 * growth * up, 0.5f));
            const float y = from.height + (growth == 0 ? up / times : (times - from.times) / growth);
            return {{p.x / times, y, p.z / times}, times};
        }
        start = end;
    }
    return {p, 1};
}

} // namespace Enlarged

bool IsHandOrFoot(vec3 p) { return p.y < 8 || (p.y < 85 && std::abs(p.x) > 21); }
/// With creases, nails or the like.
bool IsDetailed(vec3 p) {
    if (p.y < 85)
        return p.y < 4 ? p.z > 9 : p.y < 81 && std::abs(p.x) > 21;
    return IsOnBreast(p) || (p.z > 8 && length(vec2(p.x, p.y - 102.8f)) < 1.8f); // or the navel
}

// What needs more points still, and most of all.
bool IsLidOrLip(vec3 left) { return left.x < 4.9f && left.z > 7 && left.y > -10.8f && left.y < -2.6f; }
bool IsBrow(vec3 left) {
    return left.x > 1 && left.x < 6 && left.z > 4.5f && std::abs(left.y + 1.75f) < 1.15f;
}
bool IsEdge(vec3 left) {
    const vec3 eye = glm::abs(left - EyeAt);
    return left.z > 7 &&
           ((left.x < 2.7f && std::abs(left.y + 9.55f) < 0.22f) || (eye.x < 1.75f && eye.y < 0.7f));
}

} // namespace

float HeadSkin(vec3 p, Sex sex) {
    const vec3 left = OnLeft(p);
    if (const float about = Ellipsoid(p - vec3(0, -3, 0.5f), {9.5f, 12.5f, 13.0f}); about > 3)
        return about;
    const float vault = Braincase(p) - 0.55f;
    const float base = Join(vault, Ellipsoid(p - vec3(0, -4.5f, 1.0f), {6.4f, 5.6f, 6.0f}), 2.0f);
    const vec3 rounded(std::sqrt(p.x * p.x + 1), p.y, p.z); // without an edge in the middle
    const float nape = Join(base, Rod(rounded, {2.2f, -5.3f, -6.1f}, {1.9f, -10.8f, -5.1f}, 2.4f), 2.2f);
    const float behindEar = Ellipsoid(left - vec3(5.2f, -5.6f, -1.8f), {1.9f, 2.6f, 2.0f});
    const float before = smoothstep(-4.5f, 2.5f, p.z), below = smoothstep(4.0f, 0.0f, p.y);
    const float head = mix(Join(nape, behindEar, 1.5f), Face(p, sex), before * below);
    const float canal = Rod(left, {7.0f, -5.0f, -0.6f}, {7.8f, -4.9f, -1.0f}, 0.22f);
    return Carve(Join(head, Ear(left), 0.5f), canal, 0.15f);
}

float HeadAndNeckSkin(vec3 p) {
    return Join(HeadSkin(p), Rod(p, {0, -8, -1.5f}, {0, -24, -3}, 5.6f, 6.0f), 2.2f);
}

float Skin(vec3 p, Sex sex) {
    float figure = Figure(p, sex);
    if (p.y > 70 && p.y < 95)
        figure = Join(figure, GenitalSkin(p, sex), 1.2f);
    if (p.y < 138)
        return figure;
    const float neck = Relief(NeckStrokes, p, sex);
    return (p.y < 145 ? figure : Join(HeadSkin(p - HeadAt, sex), figure, 2.2f)) - neck;
}

float SkinOfBoth(vec3 p) { return max(Skin(p, Sex::Male), Skin(p, Sex::Female)); }

vec3 MovedBelowSkin(vec3 p, float depth) { return SkinOfBoth(p) > -depth ? Onto(SkinOfBoth, p, -depth) : p; }

bool IsHead(vec3 p) { return p.y > HeadAt.y - 15; }

bool IsOnBreast(vec3 p) { return p.z > 4 && length(vec2(std::abs(p.x) - 9.5f, p.y - 131)) < 7.5f; }

float FromNipple(vec3 p, Sex sex) {
    const float turn = glm::radians(sex == Sex::Male ? 0.0f : 12.0f);
    const vec2 seen(std::abs(p.x) * std::cos(turn) - p.z * std::sin(turn), p.y);
    return length(seen - (sex == Sex::Male ? vec2(10.6f, 131) : vec2(7.2f, 130.1f)));
}

Mesh MakeSkin(float cell, Sex sex) {
    const auto skin = [sex](vec3 p) { return Skin(p, sex); };
    const auto enlarged = [&](vec3 p) {
        const auto [inBody, times] = Enlarged::At(p);
        return skin(inBody) * times;
    };
    Mesh mesh = Polygonise(enlarged, {{-84, 3, -33}, {84, 284, 46}}, cell, 3.0f);
    for (vec3& point : mesh.points)
        point = Enlarged::At(point).inBody;
    mesh.Polish(4);
    mesh.Refine([](vec3 p) {
        const vec3 left = OnLeft(p - HeadAt);
        return IsHead(p) && (IsLidOrLip(left) || IsBrow(left));
    });
    mesh.Refine([](vec3 p) { return IsHead(p) && IsEdge(OnLeft(p - HeadAt)); });
    mesh.Refine([sex](vec3 p) { // the areola's edge
        return IsOnBreast(p) && std::abs(FromNipple(p, sex) - RadiusOfAreola(sex)) < 0.4f;
    });
    const auto putOnSkin = [&](std::size_t first) {
        Parallel(int(mesh.points.size() - first), [&](int i) {
            vec3& point = mesh.points[first + std::size_t(i)];
            for (int step = 0; step < 3 && (IsHead(point) || IsHandOrFoot(point) || IsDetailed(point));
                 ++step)
                point -= SlopeOf(skin, point) * clamp(skin(point), -0.05f, 0.05f);
        });
    };
    putOnSkin(0);
    for (int times = 0; times < 2; ++times) { // creases and nails
        const std::size_t first = mesh.points.size();
        mesh.Refine([&](vec3 p) { return IsDetailed(p) && std::abs(skin(p)) > 0.008f; });
        putOnSkin(first);
    }
    mesh.Polish(1);
    return mesh;
}

} // namespace Drawing
