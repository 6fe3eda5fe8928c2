/*
 * Grows branching twigs from the ends and sides of given courses and keeps them below the lungs'
 * surface. WithinLungs first pulls the courses' outer points inwards; LungBranches then starts a
 * fork at each end, and Fork calls itself with thinner, shorter twigs until its count is zero. The
 * seeds follow from the order of the courses, so reordering them changes the twigs.
 */
#include "authoring/drawing/body/LungBranches.h"

#include "authoring/drawing/body/Lungs.h"
#include "authoring/drawing/shapes/LeanTube.h"
#include "authoring/drawing/shapes/Noise.h"

namespace Drawing {

namespace {

/// Away from the lung's surface.
vec3 Within(vec3 p) {
    constexpr float Depth = 0.7f;
    // A point already 0.7 deep stays put. Others go against the slope by what they lack, at most
    // 1.5 a step, and the slope is taken anew each time because the surface curves.
    for (int i = 0; i < 6; ++i) {
        if (const float height = LungSurface(p) + Depth; height > 0)
            p -= SlopeOf(LungSurface, p) * min(height, 1.5f);
    }
    return p;
}

/// A place at which two branches leave, and one on each of them.
void Fork(Mesh& mesh, vec3 from, vec3 along, float radius, float reach, int forks, int seed) {
    if (forks == 0)
        return;
    const vec3 any(Random(seed, forks, 1) - 0.5f, Random(seed, forks, 2) - 0.5f,
                   Random(seed, forks, 3) - 0.5f);
    // Square to the parent, so the two twigs part to opposite sides in one plane.
    const vec3 aside = normalize(cross(along, any));
    for (const float side : {-1.0f, 1.0f}) {
        const float spread = 0.45f + 0.45f * Random(seed, forks, side < 0 ? 4 : 5);
        const vec3 towards = normalize(along + aside * side * spread);
        const vec3 end = Within(from + towards * reach);
        const vec3 bend = mix(from, end, 0.45f) + along * 0.12f * reach;
        // From a radius of 0.09 the twigs get 0.0702 and, raised from 0.0594, 0.065.
        const float thinner = max(radius * (side < 0 ? 0.78f : 0.66f), 0.065f);
        const Curve twig{{vec4(from, thinner), vec4(bend, thinner * 0.95f), vec4(end, thinner * 0.8f)}};
        const int around = radius > 0.1f ? 5 : forks > 1 ? 4 : 3;
        mesh.Append(MakeLeanTube({.path = twig, .around = around}));
        // Doubling the seed, plus one for the first twig, gives the two different numbers.
        Fork(mesh, end, normalize(end - bend), thinner * 0.85f, reach * 0.78f, forks - 1,
             2 * seed + (side < 0));
    }
}

} // namespace

std::vector<Curve> WithinLungs(std::vector<Curve> courses) {
    constexpr float FromMiddle = 5.5f; // nearer to it they are still on their way
    for (Curve& course : courses) {
        for (vec4& point : course.points) {
            // Only the place moves; the radius in w stays.
            if (std::abs(point.x) > FromMiddle)
                point = vec4(Within(vec3(point)), point.w);
        }
    }
    return courses;
}

Mesh LungBranches(const std::vector<Curve>& courses, int forks) {
    constexpr float Reach = 2.1f;
    Mesh mesh;
    int seed = 3;
    for (const Curve& course : courses) {
        const vec4 end = course.At(1);
        Fork(mesh, vec3(end), course.Direction(1), end.w * 1.15f, Reach, forks, seed += 17);
        // And one to the side, halfway.
        const vec4 middle = course.At(0.62f);
        const vec3 along = course.Direction(0.62f),
                   aside = normalize(
                       cross(along, vec3(Random(seed, 0, 7) - 0.5f, 0.3f, Random(seed, 0, 8) - 0.5f)));
        // Courses that are not yet more than 1 deep here get no side fork.
        if (LungSurface(vec3(middle)) < -1)
            Fork(mesh, vec3(middle), normalize(along + 1.2f * aside), 0.5f * middle.w, Reach, forks - 1,
                 seed + 5);
    }
    return mesh;
}

} // namespace Drawing
