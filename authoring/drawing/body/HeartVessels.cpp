#include "authoring/drawing/body/HeartVessels.h"

#include "authoring/drawing/body/Organs.h"

namespace Drawing {

namespace {

/// In the upright heart's space.
const VesselTree Trees[] = {
    {"04330040", // left coronary artery
     Tissue::Artery,
     Sides::One,
     {{{{0.2f, 2.4f, 2.6f, 0.2f},
        {-0.5f, 1.4f, 3.2f, 0.2f},
        {-0.6f, 0, 3.6f, 0.18f},
        {-0.2f, -2.4f, 3.2f, 0.15f},
        {0.3f, -4.6f, 2.2f, 0.11f},
        {0.5f, -5.8f, 0.8f, 0.07f}}},
      {{{0.0f, 2.0f, 2.9f, 0.18f},
        {2.2f, 1.6f, 2.6f, 0.17f},
        {3.7f, 1.3f, 0.4f, 0.15f},
        {3.0f, 1.2f, -2.2f, 0.1f}}},
      {{{-0.6f, 0.2f, 3.6f, 0.13f}, {1.0f, -1.4f, 3.2f, 0.12f}, {2.2f, -3.4f, 1.8f, 0.07f}}},
      {{{-0.3f, -1.8f, 3.3f, 0.11f}, {0.9f, -3.4f, 2.6f, 0.09f}, {1.6f, -4.8f, 1.2f, 0.06f}}},
      {{{3.5f, 1.3f, 1.0f, 0.13f}, {3.7f, -0.8f, 0.6f, 0.12f}, {2.9f, -3.2f, 0.2f, 0.07f}}}}},
    {"04330050", // right coronary artery
     Tissue::Artery,
     Sides::One,
     {{{{-0.8f, 2.4f, 2.6f, 0.2f},
        {-2.4f, 2.0f, 2.4f, 0.19f},
        {-3.7f, 2.0f, 0.2f, 0.17f},
        {-2.8f, 1.9f, -2.4f, 0.15f},
        {-0.8f, 1.4f, -3.4f, 0.13f},
        {-0.3f, -1.2f, -3.2f, 0.11f},
        {0.1f, -3.8f, -2.2f, 0.06f}}},
      {{{-3.5f, 2.0f, 0.9f, 0.14f}, {-3.5f, -0.4f, 1.2f, 0.12f}, {-2.4f, -3.0f, 1.2f, 0.07f}}},
      {{{-2.2f, 2.1f, 2.5f, 0.11f}, {-2.2f, 0.2f, 2.8f, 0.1f}, {-1.6f, -1.6f, 2.8f, 0.06f}}}}},
    {"05330040", // cardiac veins
     Tissue::Vein,
     Sides::One,
     {{{{0.7f, -5.4f, 1.0f, 0.08f},
        {0.0f, -2.4f, 3.2f, 0.13f},
        {-0.15f, 0.6f, 3.6f, 0.17f},
        {1.4f, 1.2f, 3.0f, 0.19f},
        {3.6f, 0.8f, 0.4f, 0.22f},
        {3.0f, 0.8f, -2.2f, 0.28f},
        {0.8f, 1.0f, -3.4f, 0.36f},
        {-1.0f, 1.9f, -3.2f, 0.38f}}},
      {{{0.5f, -3.8f, -2.2f, 0.08f}, {0.2f, -1.2f, -3.2f, 0.15f}, {0.2f, 1.0f, -3.4f, 0.2f}}}}},
};

} // namespace

Parts MakeHeartVessels() {
    Parts parts;
    for (VesselTree tree : Trees) {
        for (Curve& branch : tree.branches) {
            const Curve course = branch;
            const int count = 4 * int(course.points.size());
            branch.points.clear();
            for (int i = 0; i <= count; ++i) {
                const vec4 point = course.At(float(i) / float(count));
                branch.points.push_back(
                    vec4(InChest(Onto(UprightHeart, vec3(point), point.w * 0.4f)), point.w));
            }
        }
        AppendTree(parts, tree);
    }
    return parts;
}

} // namespace Drawing
