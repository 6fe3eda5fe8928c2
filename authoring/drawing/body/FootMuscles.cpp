#include "authoring/drawing/body/FootMuscles.h"

#include "authoring/drawing/body/Foot.h"
#include "authoring/drawing/body/FootBones.h"
#include "authoring/drawing/body/LegCourse.h"
#include "authoring/drawing/body/Tendons.h"

namespace Drawing {

namespace {

constexpr vec3 Up(0, 1, 0), Down(0, -1, 0);

/// In the foot's own space.
const struct {
    const char* id;
    vec3 outward;
    std::vector<std::vector<InSpace>> strands;
} Bellies[] = {
    {"03720270", // abductor hallucis
     Down,
     {{{{-0.8f, 1.3f, -4.4f}, 0.5f, 0.25f},
       {{-2.1f, 2.2f, -1.2f}, 0.85f, 0.62f},
       {{-2.6f, 2.3f, 2.6f}, 1.05f, 0.72f},
       {{-2.85f, 2.1f, 6.4f}, 0.65f, 0.46f},
       {{-3.0f, 1.8f, 9.2f}, 0.30f, 0.20f},
       {{-3.6f, 1.5f, 13.2f}, 0.2f, 0.1f},
       {{-3.8f, 1.45f, 14.4f}, 0.2f, 0.08f}}}},
    {"03720290", // abductor digiti minimi
     Down,
     {{{{1.5f, 1.4f, -3.6f}, 0.5f, 0.2f},
       {{2.2f, 1.5f, -0.8f}, 0.78f, 0.50f},
       {{2.95f, 1.5f, 3.0f}, 0.85f, 0.50f},
       {{3.6f, 1.4f, 6.6f}, 0.55f, 0.36f},
       {{4.15f, 1.25f, 9.4f}, 0.26f, 0.18f},
       {{4.6f, 1.1f, 12.4f}, 0.18f, 0.08f}}}},
    {"03720440", // flexor hallucis brevis
     Down,
     {{{{0.6f, 2.3f, 5.1f}, 0.4f, 0.2f},
       {{-1.4f, 2.1f, 8.5f}, 0.9f, 0.45f},
       {{-2.6f, 1.55f, 11.8f}, 0.75f, 0.22f},
       {{-3.0f, 0.8f, 14.2f}, 0.5f, 0.08f}}}},
    {"03720450", // adductor hallucis
     Down,
     {{{{1.5f, 2.0f, 7.0f}, 0.5f, 0.2f},
       {{-0.5f, 1.7f, 10.5f}, 0.9f, 0.45f},
       {{-2.0f, 1.3f, 14.5f}, 0.3f, 0.1f}},
      {{{3.3f, 1.5f, 11.6f}, 0.3f, 0.1f},
       {{0.8f, 1.6f, 12.4f}, 0.5f, 0.16f},
       {{-1.9f, 1.4f, 14.4f}, 0.25f, 0.1f}}}},
};

float Bones(vec3 p) {
    float nearest = 1e9f;
    for (const FootBone& bone : FootBones())
        nearest = min(nearest, bone.shape(p));
    return nearest;
}

/// From the leg to the tips of the toes, on the bones' upper or lower side.
Part ToeTendons(const char* id, vec3 side, const std::vector<vec3>& toGreatToe,
                const std::vector<vec3>& toOthers) {
    constexpr float HalfWidth = 0.19f, HalfThickness = 0.09f, Height = 0.11f;
    constexpr int Pieces = 16;
    Part tendons{{}, Tissue::Muscle, id};
    for (const std::vector<ToeBone>& toe : Toes()) {
        Curve course;
        for (const vec3& place : &toe == &Toes().front() ? toGreatToe : toOthers)
            course.points.push_back(vec4(place, 0));
        for (const ToeBone& bone : toe) {
            for (const float part : {0.3f, 0.7f, 1.0f}) {
                if (!bone.isTip || part < 0.5f)
                    course.points.push_back(
                        vec4(mix(bone.from, bone.to, part) + side * (bone.radius + Height), 0));
            }
        }
        std::vector<Section> sections;
        for (int i = 0; i <= Pieces; ++i) {
            const vec3 place(course.At(float(i) / Pieces));
            const bool isOnBone = Bones(place) < Height || place.z > toe.front().to.z - 0.5f;
            sections.push_back(
                InFoot(isOnBone ? Onto(Bones, place, Height) : place, side, HalfWidth, HalfThickness));
        }
        tendons.mesh.Append(Tendon(sections, 8));
    }
    Paint(tendons, [](vec3) { return FibreColor; });
    return tendons;
}

/// From the heel bone's front it fans out over the midfoot: a flat belly for each toe but the little one,
/// whose tendon joins the long one beside it.
Muscle ShortExtensor() {
    constexpr struct {
        float part, halfWidth, halfThickness; // of the way to the toe's long bone
    } Belly[] = {{0.3f, 0.50f, 0.26f}, {0.65f, 0.44f, 0.24f}, {1, 0.20f, 0.10f}};
    Muscle muscle{.id = "03720260", .spread = 0.3f, .isSmall = true};
    for (std::size_t toe = 0; toe < 4; ++toe) {
        const ToeBone& bone = Toes()[toe].front();
        const vec3 aside(0.14f + 0.3f * bone.radius, 0, 0);
        const vec3 start(2.5f - 0.28f * (3 - float(toe)), 4.2f, 1.1f + 0.2f * (3 - float(toe))),
            end = mix(bone.from, bone.to, 0.15f) + aside;
        std::vector<InSpace> places;
        const auto add = [&](vec3 at, float halfWidth, float halfThickness) {
            const vec3 above(at.x, at.y + 1.5f, at.z);
            places.push_back({Onto(Bones, above, halfThickness + 0.08f), halfWidth, halfThickness});
        };
        places.push_back({start - vec3(0, 0.35f, 0.15f), 0.35f, 0.12f}); // on the heel bone
        for (const auto& [part, halfWidth, halfThickness] : Belly)
            add(mix(start, end, part), halfWidth, halfThickness);
        add(mix(bone.from, bone.to, 0.55f) + aside, 0.12f, 0.05f);
        add(mix(bone.from, bone.to, 0.95f) + aside * 0.5f, 0.12f, 0.04f);
        if (toe == 0) // only here it has a bone of its own
            add(mix(bone.to, Toes()[0][1].to, 0.25f), 0.14f, 0.05f);
        muscle.strands.push_back(Through(BelowAnkle(), Up, places));
    }
    return muscle;
}

/// Below the sole's other muscles: four bellies side by side from the heel, each with its tendon.
Muscle ShortFlexor() {
    Muscle muscle{.id = "03720280", .spread = 0.15f, .isSmall = true};
    for (std::size_t toe = 1; toe < Toes().size(); ++toe) {
        const ToeBone& inMidfoot = Toes()[toe].front();
        const vec3 knuckle = inMidfoot.to;
        const float belowBone = mix(inMidfoot.from, knuckle, 0.75f).y - inMidfoot.radius - 0.1f,
                    belowKnuckle = knuckle.y - 1.1f * inMidfoot.radius;
        const auto beside = [&](float part) { return mix(0.35f, knuckle.x, part); };
        muscle.strands.push_back(
            Through(BelowAnkle(), Down,
                    {{{beside(0.10f), 1.15f, -3.2f}, 0.34f, 0.12f},
                     {{beside(0.24f), 1.52f, -1.0f}, 0.34f, 0.24f},
                     {{beside(0.40f), 1.85f, 2.4f}, 0.36f, 0.26f},
                     {{beside(0.52f), 1.68f, 5.2f}, 0.28f, 0.32f},
                     {{beside(0.66f), 1.60f, 7.6f}, 0.20f, 0.14f},
                     {{beside(0.85f), min(belowBone, 1.3f), knuckle.z - 2.0f}, 0.17f, 0.09f},
                     {{knuckle.x, belowKnuckle, knuckle.z}, 0.14f, 0.07f}}));
        for (const float side : {-0.26f, 0.26f}) { // it forks to let the long flexor's tendon through
            const ToeBone &first = Toes()[toe][1], &next = Toes()[toe][2];
            const vec3 aside(side, 0, 0);
            muscle.strands.push_back(
                Through(BelowAnkle(), Down,
                        {{{knuckle.x, belowKnuckle, knuckle.z - 0.5f}, 0.12f, 0.07f},
                         {mix(first.from, first.to, 0.4f) + Down * first.radius + aside, 0.10f, 0.07f},
                         {mix(next.from, next.to, 0.3f) + Down * next.radius + aside * 0.7f, 0.08f, 0.06f}}));
        }
    }
    return muscle;
}

/// They fill the room between the long bones of the midfoot.
Muscle Interossei() {
    constexpr struct {
        float part, halfWidth, halfHeight;
    } Fillings[] = {{0.18f, 0.15f, 0.30f},
                    {0.46f, 0.28f, 0.55f},
                    {0.72f, 0.18f, 0.34f},
                    {0.92f, 0.07f, 0.10f},
                    {1.05f, 0.05f, 0.05f}};
    Muscle muscle{.id = "03720390", .spread = 0.25f, .isSmall = true};
    for (std::size_t i = 1; i < Toes().size(); ++i) {
        const ToeBone &one = Toes()[i - 1].front(), &other = Toes()[i].front();
        std::vector<InSpace> places;
        for (const auto& [part, halfWidth, halfHeight] : Fillings)
            places.push_back({mix(mix(one.from, one.to, part), mix(other.from, other.to, part), 0.5f),
                              halfWidth, halfHeight});
        muscle.strands.push_back(Through(BelowAnkle(), Up, places));
    }
    return muscle;
}

/// Spans the sole from the heel, below all muscles, and sends a slip to each toe.
Muscle PlantarAponeurosis() {
    constexpr float Reach = 1.5f; // up to where it lies
    const Strand sheet(
        {InFoot({0.2f, 0.6f, -4.4f}, Down, 0.8f, Reach), InFoot({0.2f, 0.6f, 1.0f}, Down, 1.0f, Reach),
         InFoot({0.4f, 0.6f, 6.0f}, Down, 1.5f, Reach), InFoot({0.5f, 0.6f, 8.5f}, Down, 1.9f, Reach)});
    Muscle aponeurosis{.id = "03720430", .strands = {sheet}, .cover = 0.58f, .bandThickness = 0.22f};
    for (const std::vector<ToeBone>& toe : Toes()) {
        const vec3 knuckle = toe.front().to, start(mix(0.5f, knuckle.x, 0.35f), 0.6f, 7.0f);
        const vec3 end(knuckle.x, 0.6f, knuckle.z - 0.6f);
        aponeurosis.strands.push_back(
            Strand({InFoot(start, Down, 0.5f, Reach), InFoot(mix(start, end, 0.5f), Down, 0.42f, Reach),
                    InFoot(end, Down, 0.30f, Reach)}));
    }
    return aponeurosis;
}

} // namespace

std::vector<Muscle> MusclesOfFoot() {
    std::vector<Muscle> muscles;
    for (const auto& [id, outward, strands] : Bellies) {
        muscles.push_back({.id = id, .spread = 0.36f, .isSmall = true});
        for (const std::vector<InSpace>& strand : strands)
            muscles.back().strands.push_back(Through(BelowAnkle(), outward, strand));
    }
    muscles.push_back(ShortFlexor());
    muscles.push_back(ShortExtensor());
    muscles.push_back(Interossei());
    muscles.push_back(PlantarAponeurosis());
    return muscles;
}

Parts MakeToeTendons() {
    Parts parts;
    AppendPair(
        parts,
        ToeTendons("03720310", Up,
                   {{-0.1f, 12.0f, 2.7f}, {-0.4f, 9.0f, 2.8f}, {-0.9f, 7.2f, 3.6f}, {-1.7f, 6.1f, 6.0f}},
                   {{0.8f, 12.0f, 2.5f}, {0.7f, 9.0f, 2.8f}, {0.4f, 7.2f, 3.5f}, {0.4f, 6.0f, 5.8f}}));
    AppendPair(parts,
               ToeTendons("03720420", Down, {{-2.1f, 3.9f, -1.4f}, {-2.1f, 2.9f, 1.6f}, {-2.4f, 2.1f, 6.0f}},
                          {{-2.7f, 4.9f, -1.9f}, {-2.4f, 3.3f, 1.0f}, {-1.0f, 2.4f, 4.5f}}));
    return parts;
}

} // namespace Drawing
