#include "authoring/drawing/body/FootMuscles.h"

#include "authoring/drawing/body/Foot.h"
#include "authoring/drawing/body/FootBones.h"
#include "authoring/drawing/body/LegCourse.h"

namespace Drawing {

namespace {

constexpr vec3 Up(0, 1, 0), Down(0, -1, 0);

/// In the foot's own space.
const struct {
    const char* id;
    vec3 outward;
    std::vector<std::vector<InSpace>> strands;
} Bellies[] = {
    {"03720260", // extensor digitorum brevis
     Up,
     {{{{2.0f, 4.6f, 1.8f}, 0.6f, 0.25f},
       {{2.0f, 4.7f, 4.6f}, 0.8f, 0.2f},
       {{1.4f, 4.9f, 7.4f}, 0.7f, 0.15f},
       {{0.5f, 4.0f, 10.4f}, 0.3f, 0.06f}}}},
    {"03720270", // abductor hallucis
     Down,
     {{{{-0.8f, 1.3f, -4.4f}, 0.5f, 0.25f},
       {{-2.2f, 2.2f, -0.5f}, 0.8f, 0.65f},
       {{-2.9f, 2.2f, 4.5f}, 0.8f, 0.65f},
       {{-3.3f, 1.9f, 9.5f}, 0.45f, 0.3f},
       {{-3.7f, 1.5f, 13.4f}, 0.2f, 0.08f}}}},
    {"03720280", // flexor digitorum brevis
     Down,
     {{{{0.2f, 0.95f, -3.9f}, 0.7f, 0.2f},
       {{0.2f, 1.4f, 0.5f}, 1.2f, 0.5f},
       {{0.5f, 1.4f, 5.0f}, 1.4f, 0.45f},
       {{0.7f, 1.0f, 9.5f}, 1.6f, 0.12f}}}},
    {"03720290", // abductor digiti minimi
     Down,
     {{{{1.2f, 1.1f, -4.2f}, 0.5f, 0.25f},
       {{2.5f, 1.5f, 0}, 0.7f, 0.5f},
       {{3.4f, 1.4f, 5.5f}, 0.6f, 0.45f},
       {{4.0f, 1.3f, 9.0f}, 0.35f, 0.25f},
       {{4.6f, 1.1f, 12.4f}, 0.2f, 0.08f}}}},
    {"03720440", // flexor hallucis brevis
     Down,
     {{{{0.6f, 2.1f, 5.2f}, 0.4f, 0.2f},
       {{-1.4f, 1.9f, 8.5f}, 0.9f, 0.5f},
       {{-2.6f, 1.25f, 11.8f}, 0.75f, 0.26f},
       {{-3.0f, 0.8f, 14.2f}, 0.5f, 0.08f}}}},
    {"03720450", // adductor hallucis
     Down,
     {{{{1.5f, 2.0f, 7.0f}, 0.5f, 0.2f},
       {{-0.5f, 1.7f, 10.5f}, 0.9f, 0.45f},
       {{-2.1f, 1.1f, 13.6f}, 0.35f, 0.1f}},
      {{{3.3f, 1.0f, 12.2f}, 0.3f, 0.1f},
       {{0.8f, 1.1f, 13.2f}, 0.5f, 0.25f},
       {{-1.9f, 1.1f, 13.9f}, 0.3f, 0.1f}}}},
};

float Bones(vec3 p) {
    float nearest = 1e9f;
    for (const FootBone& bone : FootBones())
        nearest = min(nearest, bone.shape(p));
    return nearest;
}

/// Tendons from the leg to the tips of the toes, on the bones' upper or lower side.
Muscle Tendons(const char* id, vec3 side, const std::vector<vec3>& toGreatToe,
               const std::vector<vec3>& toOthers) {
    constexpr float HalfWidth = 0.14f, HalfThickness = 0.06f, Height = 0.12f;
    Muscle tendons{.id = id, .spread = 0.2f, .isSmall = true};
    for (const std::vector<ToeBone>& toe : Toes()) {
        std::vector<InSpace> places;
        for (vec3 place : &toe == &Toes().front() ? toGreatToe : toOthers)
            places.push_back({place, HalfWidth, HalfThickness});
        for (const ToeBone& bone : toe) {
            for (const float part : {0.3f, 0.7f, 1.0f}) {
                if (bone.isTip && part > 0.5f)
                    continue;
                const vec3 over = mix(bone.from, bone.to, part) + side * (bone.radius + Height);
                places.push_back({Onto(Bones, over, Height), HalfWidth, HalfThickness});
            }
        }
        tendons.strands.push_back(Through(BelowAnkle(), side, places));
    }
    return tendons;
}

/// They fill the room between the long bones of the midfoot.
Muscle Interossei() {
    constexpr struct {
        float part, halfWidth, halfHeight;
    } Fillings[] = {{0.18f, 0.15f, 0.3f}, {0.5f, 0.28f, 0.55f}, {0.8f, 0.2f, 0.4f}, {1, 0.12f, 0.15f}};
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

/// Spans the sole from the heel to the toes, below all muscles.
Muscle PlantarAponeurosis() {
    const Strand reach(
        {InFoot({0.2f, 0.6f, -4.4f}, Down, 0.8f, 1.5f), InFoot({0.2f, 0.6f, 1.0f}, Down, 1.0f, 1.5f),
         InFoot({0.4f, 0.6f, 7.0f}, Down, 1.7f, 1.5f), InFoot({0.6f, 0.6f, 12.0f}, Down, 2.7f, 1.5f)});
    return {.id = "03720430", .strands = {reach}, .cover = 0.58f, .bandThickness = 0.26f};
}

} // namespace

std::vector<Muscle> MusclesOfFoot() {
    std::vector<Muscle> muscles;
    for (const auto& [id, outward, strands] : Bellies) {
        muscles.push_back({.id = id, .spread = 0.25f, .isSmall = true});
        for (const std::vector<InSpace>& strand : strands)
            muscles.back().strands.push_back(Through(BelowAnkle(), outward, strand));
    }
    muscles.push_back(Interossei());
    muscles.push_back(PlantarAponeurosis());
    muscles.push_back(Tendons(
        "03720310", Up, {{-0.1f, 12.0f, 2.7f}, {-0.4f, 9.0f, 2.8f}, {-0.9f, 7.2f, 3.6f}, {-1.7f, 6.1f, 6.0f}},
        {{0.8f, 12.0f, 2.5f}, {0.7f, 9.0f, 2.8f}, {0.4f, 7.2f, 3.5f}, {0.4f, 6.0f, 5.8f}}));
    muscles.push_back(Tendons("03720420", Down,
                              {{-2.1f, 3.9f, -1.4f}, {-2.1f, 2.9f, 1.6f}, {-2.4f, 2.1f, 6.0f}},
                              {{-2.7f, 4.9f, -1.9f}, {-2.4f, 3.3f, 1.0f}, {-1.0f, 2.2f, 4.5f}}));
    return muscles;
}

} // namespace Drawing
