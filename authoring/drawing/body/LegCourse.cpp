#include "authoring/drawing/body/LegCourse.h"

#include "authoring/drawing/body/Foot.h"
#include "authoring/drawing/body/Skeleton.h"
#include "authoring/drawing/body/Tendons.h"

namespace Drawing {

namespace {

const std::vector<vec3> Axis = {{9.6f, 100, -1.0f}, {9.8f, 90, -0.8f}, {10.1f, 78, -0.2f}, {9.9f, 66, 0.4f},
                                {9.4f, 55, 0.2f},   {9.2f, 48, 0.0f},  {9.4f, 42, -1.2f},  {9.4f, 35, -2.7f},
                                {9.2f, 27, -2.8f},  {8.8f, 18, -2.8f}, {8.6f, 6, -2.7f}};

} // namespace

Section InFoot(vec3 middle, vec3 outward, float halfWidth, float halfThickness) {
    return {vec3(BelowAnkle() * vec4(middle, 1)), vec3(BelowAnkle() * vec4(outward, 0)), halfWidth,
            halfThickness};
}

std::vector<Section> InFoot(const std::vector<InSpace>& places, vec3 outward) {
    std::vector<Section> sections;
    for (const auto& [middle, halfWidth, halfThickness] : places)
        sections.push_back(InFoot(middle, outward, halfWidth, halfThickness));
    return sections;
}

void AddCord(Muscle& muscle, std::vector<Section> cord, CordEnd end) {
    if (end == CordEnd::InBone)
        cord = IntoBone(std::move(cord));
    muscle.cords.Append(end == CordEnd::InBone ? TendonOnBone(cord) : Tendon(cord));
    muscle.roomOfCords.push_back(Strand(cord));
}

void AddCourse(Muscle& muscle, const std::vector<Section>& course, CordEnd end, CordEnd begin) {
    constexpr float Thin = 0.2f; // half the thickness
    std::vector<Section> belly = LaidBelowSkin(course);
    const auto isFlesh = [](const Section& section) { return section.halfThickness >= Thin; };
    const auto behind = std::ranges::find_if(belly.rbegin(), belly.rend(), isFlesh).base();
    if (end == CordEnd::None) {
        belly.back().middle = Onto(FromBones, belly.back().middle, -0.15f);
    } else if (behind != belly.end()) {
        std::vector<Section> cord(behind - 1, belly.end()); // it begins inside the belly
        cord.front().halfWidth = min(0.45f * cord.front().halfWidth, behind->halfWidth);
        cord.front().halfThickness = 0.05f;
        belly.erase(behind + 1, belly.end());
        belly.back().halfWidth *= 0.9f; // as flat as the cord, into which it sinks
        belly.back().halfThickness = 0.05f;
        AddCord(muscle, std::move(cord), end);
    }
    muscle.strands.push_back(Strand(begin == CordEnd::InBone ? FromBone(std::move(belly)) : belly));
}

std::vector<Muscle> Along(const std::vector<LegMuscle>& muscles) {
    std::vector<Muscle> found;
    for (const LegMuscle& muscle : muscles) {
        found.push_back({.id = muscle.id, .spread = muscle.spread, .lead = muscle.lead});
        for (const LegCourse& course : muscle.courses) {
            std::vector<Section> sections = course.from;
            std::ranges::copy(InBody(Axis, course.through), std::back_inserter(sections));
            std::ranges::copy(course.to, std::back_inserter(sections));
            AddCourse(found.back(), sections, course.end);
        }
        found.back().isWrapped = !found.back().cords.points.empty() || // its belly tapers into them
                                 muscle.courses.front().end == CordEnd::None;
    }
    return found;
}

} // namespace Drawing
