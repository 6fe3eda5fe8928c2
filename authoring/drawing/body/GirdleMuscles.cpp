#include "authoring/drawing/body/GirdleMuscles.h"

#include "authoring/drawing/body/Arms.h"
#include "authoring/drawing/body/ChestWall.h"
#include "authoring/drawing/body/Skin.h"

#include <ranges>

namespace Drawing {

namespace {

/// Bundles of fibres from the origin to the insertion, each with half its thickness.
struct Fan {
    const char* id;
    std::vector<std::vector<Curve>> heads;
    std::size_t onBones; // so many places of each bundle; the others hang free
    float cover = 0.75f; // of skin, fat and what lies over them
    float lead = 0.5f;   // as of `Muscle`
};

const Fan OnBlade[] = {
    {"03320120", // subscapularis
     {{{{{7.7f, 143.4f, -9.4f, 0.25f},
         {11.5f, 142.6f, -7.6f, 0.60f},
         {15.4f, 142.2f, -1.4f, 0.45f},
         {18.6f, 141.4f, 0.6f, 0.16f}}},
       {{{6.8f, 137.6f, -10.2f, 0.25f},
         {11.5f, 138.6f, -7.4f, 0.80f},
         {15.6f, 140.2f, -1.2f, 0.60f},
         {18.8f, 140.2f, 0.6f, 0.16f}}},
       {{{7.4f, 132.6f, -10.6f, 0.55f},
         {11.4f, 135.8f, -7.6f, 1.05f},
         {15.8f, 139.2f, -1.6f, 0.60f},
         {18.9f, 139.6f, 0.5f, 0.16f}}},
       {{{9.2f, 128.2f, -9.8f, 0.40f},
         {12.4f, 133.6f, -7.0f, 0.90f},
         {16.2f, 138.2f, -1.8f, 0.50f},
         {18.9f, 139.0f, 0.3f, 0.16f}}}}},
     2},
    {"03320080", // supraspinatus
     {{{{{7.4f, 143.6f, -9.6f, 0.25f},
         {11.6f, 144.2f, -7.6f, 0.70f},
         {15.4f, 144.4f, -3.8f, 0.45f},
         {18.2f, 144.2f, -1.6f, 0.25f},
         {20.2f, 143.0f, -1.0f, 0.16f}}},
       {{{6.8f, 141.8f, -10.8f, 0.25f},
         {11.0f, 142.6f, -9.4f, 0.70f},
         {15.0f, 143.8f, -5.2f, 0.45f},
         {18.2f, 144.0f, -2.8f, 0.25f},
         {20.3f, 142.8f, -2.2f, 0.16f}}}}},
     2},
    {"03320090", // infraspinatus
     {{{{{6.6f, 140.2f, -11.4f, 0.20f},
         {11.0f, 140.6f, -10.8f, 0.65f},
         {15.6f, 142.0f, -7.0f, 0.65f},
         {18.4f, 142.8f, -5.0f, 0.40f},
         {20.4f, 142.4f, -3.4f, 0.16f}}},
       {{{6.6f, 135.2f, -11.6f, 0.20f},
         {10.6f, 137.2f, -10.6f, 0.95f},
         {15.2f, 140.2f, -7.2f, 0.80f},
         {18.5f, 141.8f, -5.2f, 0.45f},
         {20.7f, 141.6f, -3.6f, 0.16f}}},
       {{{8.0f, 130.2f, -11.3f, 0.20f},
         {11.0f, 133.8f, -10.0f, 0.80f},
         {15.0f, 138.2f, -7.4f, 0.75f},
         {18.6f, 140.8f, -5.3f, 0.45f},
         {20.8f, 140.8f, -3.8f, 0.16f}}}}},
     3,
     1.1f},
    {"03320190", // teres minor
     {{{{{10.4f, 131.0f, -10.8f, 0.30f},
         {12.8f, 134.4f, -9.2f, 0.50f},
         {16.4f, 137.4f, -6.9f, 0.60f},
         {18.9f, 139.4f, -5.2f, 0.42f},
         {20.9f, 139.9f, -3.7f, 0.16f}}},
       {{{11.4f, 129.8f, -10.0f, 0.25f},
         {14.4f, 133.4f, -8.4f, 0.55f},
         {17.0f, 136.4f, -6.9f, 0.60f},
         {19.2f, 138.4f, -5.2f, 0.42f},
         {20.9f, 138.8f, -3.6f, 0.16f}}}}},
     2},
    {"03320110", // teres major
     {{{{{11.6f, 130.8f, -9.5f, 0.40f},
         {13.2f, 131.9f, -9.4f, 0.42f},
         {15.4f, 132.8f, -6.4f, 0.85f},
         {17.4f, 133.8f, -2.9f, 0.50f},
         {18.9f, 134.6f, -1.3f, 0.16f}}},
       {{{10.4f, 127.6f, -10.2f, 0.40f},
         {12.0f, 128.9f, -9.9f, 0.42f},
         {15.0f, 130.4f, -6.8f, 0.90f},
         {17.6f, 131.2f, -2.9f, 0.50f},
         {19.2f, 131.8f, -1.3f, 0.16f}}}}},
     0,
     0.4f,
     0.5f},
};

const Fan OnChest[] = {
    {"03320020", // pectoralis minor
     {{{{{5.8f, 134.8f, 10.6f, 0.20f}, {9.4f, 139.2f, 7.2f, 0.35f}, {14.0f, 143.6f, 0.9f, 0.22f}}},
       {{{7.4f, 132.8f, 10.6f, 0.20f}, {10.8f, 137.4f, 7.4f, 0.40f}, {14.3f, 143.4f, 1.0f, 0.22f}}},
       {{{9.6f, 130.4f, 10.4f, 0.20f}, {12.2f, 135.4f, 7.0f, 0.35f}, {14.6f, 143.2f, 1.1f, 0.22f}}}}},
     2,
     0.75f,
     1},
    {"03320010", // pectoralis major, from the collarbone and from the breastbone
     {{{{{11.6f, 144.6f, 2.9f, 0.40f},
         {14.2f, 141.6f, 3.9f, 0.75f},
         {17.4f, 138.2f, 3.6f, 0.65f},
         {19.4f, 135.9f, 0.7f, 0.28f},
         {20.9f, 134.6f, -0.3f, 0.18f}}},
       {{{7.4f, 143.6f, 5.7f, 0.45f},
         {11.6f, 140.8f, 6.4f, 0.95f},
         {16.8f, 136.8f, 4.6f, 0.75f},
         {19.4f, 134.6f, 0.7f, 0.28f},
         {20.9f, 133.4f, -0.3f, 0.18f}}},
       {{{2.8f, 142.2f, 5.8f, 0.45f},
         {8.8f, 139.4f, 8.2f, 1.05f},
         {16.0f, 135.6f, 5.2f, 0.75f},
         {19.4f, 133.5f, 0.7f, 0.28f},
         {20.9f, 132.4f, -0.3f, 0.18f}}}},
      {{{{1.6f, 141.4f, 6.7f, 0.35f},
         {7.6f, 138.0f, 9.2f, 1.05f},
         {15.4f, 134.8f, 5.2f, 0.75f},
         {19.4f, 134.7f, 0.7f, 0.28f},
         {20.9f, 134.6f, -0.3f, 0.18f}}},
       {{{1.0f, 136.6f, 8.2f, 0.30f},
         {7.4f, 134.6f, 10.6f, 1.15f},
         {15.0f, 133.6f, 5.4f, 0.80f},
         {19.4f, 133.7f, 0.7f, 0.28f},
         {20.9f, 133.8f, -0.3f, 0.18f}}},
       {{{1.0f, 131.6f, 9.8f, 0.30f},
         {7.2f, 130.8f, 11.3f, 1.05f},
         {14.6f, 132.2f, 5.5f, 0.80f},
         {19.4f, 132.7f, 0.7f, 0.28f},
         {20.9f, 133.0f, -0.3f, 0.18f}}},
       {{{2.4f, 126.8f, 11.1f, 0.30f},
         {8.0f, 127.3f, 11.1f, 0.70f},
         {14.2f, 130.8f, 5.8f, 0.60f},
         {19.4f, 131.7f, 0.7f, 0.28f},
         {20.9f, 132.2f, -0.3f, 0.18f}}}}},
     0,
     0.4f,
     0.4f},
};

/// With collarbone, shoulder blade and arm.
const Sampled& BonesBelowPectorals() {
    static const Sampled bones(
        [](vec3 p) { return min(ChestWallWithSerratus().Distance(p), BonesOfShoulder().Distance(p)); },
        {{-1, 120, -6}, {25, 148, 14}}, 0.3f);
    return bones;
}

Muscle ToMuscle(const Fan& fan, const Sampled& bones) {
    const Shape bed = [&](vec3 p) { return bones.Distance(p); };
    const auto tendon = [](vec3 p) { // at the breastbone and at the arm
        const float edge = 1.0f + 1.5f * smoothstep(132.0f, 127.0f, p.y);
        return max(smoothstep(0.7f, 0.0f, p.x - edge), smoothstep(17.6f, 19.4f, p.x));
    };
    Muscle muscle{.id = fan.id,
                  .spread = 0.45f,
                  .cover = fan.cover,
                  .lead = fan.lead,
                  .bones = &bones,
                  .tendon = tendon};
    for (std::vector<Curve> head : fan.heads) {
        for (Curve& bundle : head) {
            for (std::size_t i = 0; i < bundle.points.size(); ++i) {
                const float half = bundle.points[i].w;
                vec3 place(bundle.points[i]);
                place = i < fan.onBones ? Onto(bed, place, half + 0.08f)
                                        : MovedBelowSkin(place, half + fan.cover);
                bundle.points[i] = vec4(place, half);
            }
        }
        muscle.sheets.emplace_back(head, 12, 16);
    }
    return muscle;
}

template <std::size_t Count> std::vector<Muscle> ToMuscles(const Fan (&fans)[Count], const Sampled& bones) {
    std::vector<Muscle> muscles;
    for (const Fan& fan : fans)
        muscles.push_back(ToMuscle(fan, bones));
    return muscles;
}

} // namespace

std::vector<Muscle> MusclesOfShoulderBlade() { return ToMuscles(OnBlade, BonesOfShoulder()); }

std::vector<Muscle> PectoralMuscles() { return ToMuscles(OnChest, BonesBelowPectorals()); }

} // namespace Drawing
