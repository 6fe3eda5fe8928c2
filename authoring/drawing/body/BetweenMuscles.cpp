#include "authoring/drawing/body/BetweenMuscles.h"

#include "authoring/drawing/body/Muscles.h"
#include "authoring/drawing/body/Skeleton.h"
#include "authoring/drawing/shapes/LazySampled.h"

namespace Drawing {

namespace {

float FromFlesh(vec3 p) {
    static const LazySampled flesh([room = RoomAround(LimbMuscles())](vec3 at) { return room(at); },
                                   {{-1, -1, -17}, {42, 150, 19}}, 0.2f);
    return flesh.Distance(OnLeft(p));
}

/// A course in even steps, and how far each place has been moved.
struct Laid {
    std::vector<vec4> from;
    std::vector<vec3> by;
};

/// What the place of a trunk was moved by from which this one leaves, if there is one.
vec3 MovedWithTrunk(const std::vector<Laid>& others, vec3 start) {
    constexpr float Reach = 0.9f;
    float nearest = Reach;
    vec3 by(0);
    for (const Laid& other : others) {
        for (std::size_t i = 0; i < other.from.size(); ++i) {
            if (const float away = length(vec3(other.from[i]) - start); away < nearest) {
                nearest = away;
                by = other.by[i];
            }
        }
    }
    return by;
}

/// It gives way little by little, and its neighbours follow, so that it never bends sharply around something.
Laid LayAside(const Curve& course, vec3 start) {
    constexpr float Step = 0.5f, Sunk = 0.05f, Stride = 0.08f, Stiffness = 0.6f,
                    OnBone = 0.15f; // below the muscles, it gives way no further
    constexpr int Times = 80;
    float size = 0;
    for (std::size_t i = 1; i < course.points.size(); ++i)
        size += length(vec3(course.points[i]) - vec3(course.points[i - 1]));
    const int pieces = max(int(size / Step), 2);
    Laid laid;
    for (int i = 0; i <= pieces; ++i)
        laid.from.push_back(course.At(float(i) / float(pieces)));
    laid.by.assign(laid.from.size(), vec3(0));
    laid.by.front() = start;
    if (course.points.back().w >= GreatVessel)
        return laid;
    for (int time = 0; time < Times; ++time) {
        std::vector<vec3> next = laid.by;
        for (std::size_t i = 1; i < next.size(); ++i) {
            const vec3 place = vec3(laid.from[i]) + laid.by[i];
            const float depth = -Sunk - FromFlesh(place);
            if (depth > 0 && FromBones(place) > laid.from[i].w + OnBone)
                next[i] += SlopeOf(FromFlesh, place) * min(depth, Stride);
        }
        for (std::size_t i = 1; i < next.size(); ++i) {
            const vec3 around = i + 1 < next.size() ? (next[i - 1] + next[i + 1]) / 2.0f : next[i - 1];
            laid.by[i] = mix(next[i], around, Stiffness);
        }
    }
    return laid;
}

} // namespace

void LayBetweenMuscles(std::vector<VesselTree>& trees) {
    std::vector<Laid> all;
    for (VesselTree& tree : trees) {
        if (tree.id[2] != '6' && tree.id[2] != '7')
            continue;
        for (Curve& branch : tree.branches) {
            const Curve course = InItsRoom(branch, tree.bones);
            const Laid laid = LayAside(course, MovedWithTrunk(all, vec3(course.points.front())));
            branch.points = laid.from;
            for (std::size_t i = 0; i < laid.by.size(); ++i)
                branch.points[i] += vec4(laid.by[i], 0);
            all.push_back(laid);
        }
    }
}

} // namespace Drawing
