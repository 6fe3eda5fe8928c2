#include "authoring/drawing/body/Belly.h"

#include "authoring/drawing/body/Figure.h"
#include "authoring/drawing/body/Muscles.h"
#include "authoring/drawing/shapes/Curve.h"
#include "authoring/drawing/shapes/Sampled.h"

namespace Drawing {

namespace {

/// Below the diaphragm's edge the wall goes on straight down.
float Dome(vec3 p) { return BelowDiaphragm({p.x, max(p.y, 112.5f), p.z}) + 0.32f; }

float WithinMuscles(vec3 p) {
    // The straight muscle in front is nearer to the skin than the flat ones beside it.
    const float depth = mix(2.6f, 3.4f, smoothstep(1.0f, 7.5f, std::abs(p.x)));
    return FigureWithoutArms(p, Sex::Male) + depth;
}

/// Spine, aorta and hollow vein, the muscles beside them, and the one in the hip bone's wing.
float BehindTheRoom(vec3 p) {
    static const Curve spine{{{0, 125, -6.6f, 2.6f},
                              {0, 118, -4.2f, 2.9f},
                              {0, 111, -1.8f, 3.0f},
                              {0, 104, -0.6f, 3.2f},
                              {0, 99.5f, -2.4f, 2.9f},
                              {0, 95, -7.8f, 2.9f},
                              {0, 90, -10.2f, 2.9f},
                              {0, 85, -8.6f, 2.9f}}};
    static const Curve vessels{{{0.1f, 113, 0.8f, 1.1f}, {-0.1f, 108, 2.0f, 1.2f}, {0, 103.6f, 2.4f, 1.0f}}};
    static const Curve psoas{{{3.6f, 115, -3.4f, 1.1f},
                              {4.3f, 110, -2.0f, 1.75f},
                              {5.6f, 102, 0.0f, 1.95f},
                              {7.5f, 96, 2.6f, 1.9f},
                              {9.5f, 90.6f, 4.2f, 1.6f}}};
    static const Curve inWing{{{9.0f, 103.6f, -3.4f, 1.0f},
                               {9.6f, 99.6f, -0.8f, 1.4f},
                               {9.6f, 95.0f, 2.6f, 1.6f},
                               {10.6f, 91.0f, 3.6f, 1.4f}}};
    static const Curve loin{{{3.9f, 119, -7.8f, 1.5f}, {5.3f, 111, -6.7f, 1.8f}, {6.7f, 105, -7.2f, 1.9f}}};
    const vec3 left = OnLeft(p);
    const float middle = Join(Around(p, spine, 14), Around(vec3(p.x * 0.6f, p.y, p.z), vessels, 6), 1.0f);
    const float beside = min(Around(left, psoas, 10), Around(vec3(left.x * 0.8f, left.y, left.z), loin, 6));
    return min(middle, min(beside, Around(left, inWing, 8)));
}

} // namespace

float BellyRoom(vec3 p) {
    static const Sampled room(
        [](vec3 at) {
            const float wall = max(Overlap(Dome(at), WithinMuscles(at), 3), BeyondWall(at) + 0.26f);
            return max(wall, 0.05f - BehindTheRoom(at));
        },
        {{-15, 82, -13}, {15, 129, 12}}, 0.5f);
    return room.Distance(p);
}

float FrontOfBelly(float x, float height) {
    float inside = 2, wall = 12;
    for (int i = 0; i < 14; ++i) {
        const float middle = (inside + wall) / 2;
        (BellyRoom({x, height, middle}) < 0 ? inside : wall) = middle;
    }
    return inside;
}

vec3 HeldByMuscles(vec3 p) {
    constexpr float Narrowest = 4;
    const float aside = std::abs(p.x), low = smoothstep(99.0f, 96.0f, p.y);
    const float toFront = clamp(p.z / max(FrontOfBelly(p.x, p.y), Narrowest), 0.0f, 1.1f);
    // They reach deepest behind the edge of the straight muscle, and more so towards the pubis.
    const float beside = mix(0.45f, 0.9f, smoothstep(1.0f, 3.0f, aside)),
                behindEdge = 0.7f * low * Hill(aside, 2.6f, 1.5f);
    p.z -= smoothstep(109.0f, 105.0f, p.y) * toFront * toFront * (beside * toFront + behindEdge);
    return p;
}

void HoldByMuscles(Mesh& mesh) {
    std::ranges::transform(mesh.points, mesh.points.begin(), HeldByMuscles);
    mesh.SmoothNormals();
}

} // namespace Drawing
