#include "authoring/drawing/body/LegCourse.h"

#include "authoring/drawing/body/Foot.h"

namespace Drawing {

namespace {

const std::vector<vec3> Axis = {{9.6f, 100, -1.0f}, {9.8f, 90, -0.8f}, {10.1f, 78, -0.2f}, {9.9f, 66, 0.4f},
                                {9.4f, 55, 0.2f},   {9.2f, 48, 0.0f},  {9.4f, 42, -1.2f},  {9.4f, 35, -2.7f},
                                {9.2f, 27, -2.8f},  {8.8f, 18, -2.8f}, {8.6f, 6, -2.7f}};

Strand ToStrand(const LegCourse& course) {
    std::vector<Section> sections = course.from;
    std::ranges::copy(InBody(Axis, course.through), std::back_inserter(sections));
    std::ranges::copy(course.to, std::back_inserter(sections));
    return BelowSkin(std::move(sections));
}

} // namespace

Section InFoot(vec3 middle, vec3 outward, float halfWidth, float halfThickness) {
    return {vec3(BelowAnkle() * vec4(middle, 1)), vec3(BelowAnkle() * vec4(outward, 0)), halfWidth,
            halfThickness};
}

std::vector<Muscle> Along(const std::vector<LegMuscle>& muscles) {
    std::vector<Muscle> found;
    for (const LegMuscle& muscle : muscles) {
        found.push_back({.id = muscle.id, .spread = muscle.spread, .lead = muscle.lead});
        for (const LegCourse& course : muscle.courses)
            found.back().strands.push_back(ToStrand(course));
    }
    return found;
}

} // namespace Drawing
