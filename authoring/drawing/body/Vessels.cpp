#include "authoring/drawing/body/Vessels.h"

#include "authoring/drawing/body/Chest.h"
#include "authoring/drawing/body/GreatVessels.h"
#include "authoring/drawing/body/HeartVessels.h"
#include "authoring/drawing/body/LimbVessels.h"
#include "authoring/drawing/body/Skull.h"
#include "authoring/drawing/body/TrunkVessels.h"

namespace Drawing {

namespace {

struct Vessel {
    const char* id;
    Tissue tissue;
    Sides sides;
    Curve course;
};

const Vessel Vessels[] = {
    {"04330020",
     Tissue::Artery,
     Sides::One,
     {{{0.25f, 139.3f, 2.0f, 0.66f},
       {-1.1f, 141.2f, 2.4f, 0.66f},
       {-2.2f, 142.8f, 1.8f, 0.58f},
       {-2.35f, 144.4f, 1.25f, 0.43f}}}},
    {"04310010",
     Tissue::Artery,
     Sides::One,
     {{{-2.0f, 142.2f, 2.1f, 0.5f}, {-2.9f, 143.4f, 1.0f, 0.5f}, {-4.2f, 144.4f, 0.6f, 0.5f}}}},
    {"04220010",
     Tissue::Artery,
     Sides::Both,
     {{{2.3f, 143.6f, 1.2f, 0.42f},
       {2.7f, 148.0f, 1.4f, 0.42f},
       {2.9f, 152.4f, 2.4f, 0.44f},
       {3.2f, 155.4f, 2.3f, 0.34f},
       {2.9f, 158.0f, 1.6f, 0.30f},
       {1.9f, 160.2f, 2.4f, 0.28f},
       {1.7f, 161.6f, 4.0f, 0.25f}}}},
    {"04120010",
     Tissue::Artery,
     Sides::Both,
     {{{1.7f, 161.4f, 3.9f, 0.24f},
       {3.2f, 162.3f, 4.2f, 0.20f},
       {5.0f, 164.0f, 3.6f, 0.16f},
       {5.6f, 166.6f, 2.2f, 0.12f},
       {5.2f, 169.2f, 0.4f, 0.08f}}}},
    {"04120020",
     Tissue::Artery,
     Sides::Both,
     {{{5.0f, 164.0f, 3.6f, 0.14f}, {5.6f, 165.4f, 0.4f, 0.12f}, {5.5f, 167.0f, -2.6f, 0.08f}}}},
    {"04120030",
     Tissue::Artery,
     Sides::Both,
     {{{5.0f, 164.0f, 3.6f, 0.13f}, {4.9f, 166.6f, 6.0f, 0.11f}, {3.8f, 169.4f, 6.4f, 0.07f}}}},
    {"04120040",
     Tissue::Artery,
     Sides::Both,
     {{{1.7f, 161.4f, 4.0f, 0.2f},
       {0.45f, 162.4f, 6.4f, 0.17f},
       {0.4f, 166.0f, 8.8f, 0.14f},
       {0.4f, 169.6f, 6.2f, 0.12f},
       {0.4f, 171.0f, 1.6f, 0.09f},
       {0.4f, 170.2f, -2.6f, 0.06f}}}},
    {"04320020",
     Tissue::Artery,
     Sides::One,
     {{{1.5f, 140.1f, 0.4f, 0.42f}, {1.9f, 142.0f, 0.9f, 0.42f}, {2.3f, 143.8f, 1.2f, 0.42f}}}},
    {"04220020",
     Tissue::Artery,
     Sides::Both,
     {{{3.0f, 152.8f, 2.6f, 0.30f},
       {4.2f, 154.6f, 2.4f, 0.24f},
       {6.2f, 157.0f, 2.0f, 0.20f},
       {7.5f, 160.0f, 2.9f, 0.17f}}}},
    {"04620010",
     Tissue::Artery,
     Sides::Both,
     {{{2.5f, 142.4f, 0.0f, 0.5f},
       {4.2f, 144.4f, 0.6f, 0.5f},
       {7.0f, 144.5f, 2.0f, 0.5f},
       {10.5f, 142.9f, 2.6f, 0.48f},
       {13.8f, 139.8f, 1.6f, 0.46f},
       {16.0f, 135.5f, 0.2f, 0.42f},
       {18.0f, 127.5f, -0.6f, 0.38f},
       {20.3f, 117.0f, -0.2f, 0.34f},
       {21.8f, 112.0f, 0.3f, 0.32f},
       {22.8f, 108.4f, 0.6f, 0.30f}}}},
    {"04320010",
     Tissue::Artery,
     Sides::One,
     {{{2.5f, 140.4f, -1.1f, 0.5f}, {2.6f, 141.8f, -0.7f, 0.5f}, {3.0f, 143.3f, 0.2f, 0.5f}}}},
    {"05310010",
     Tissue::Vein,
     Sides::One,
     {{{-2.6f, 140.2f, 3.9f, 0.9f}, {-3.2f, 142.6f, 3.9f, 0.8f}, {-3.9f, 144.4f, 3.6f, 0.75f}}}},
    {"05320010",
     Tissue::Vein,
     Sides::One,
     {{{-2.4f, 140.0f, 4.0f, 0.85f},
       {0.4f, 141.6f, 4.6f, 0.8f},
       {2.8f, 143.2f, 4.3f, 0.78f},
       {4.0f, 144.6f, 3.6f, 0.72f}}}},
    {"05220010",
     Tissue::Vein,
     Sides::Both,
     {{{3.9f, 144.2f, 3.5f, 0.62f},
       {3.9f, 148.5f, 2.6f, 0.56f},
       {4.2f, 153.0f, 2.0f, 0.52f},
       {4.2f, 157.0f, 0.8f, 0.46f},
       {4.9f, 159.6f, -1.8f, 0.42f},
       {4.8f, 161.9f, -4.0f, 0.38f},
       {3.0f, 162.8f, -5.6f, 0.36f},
       {0.2f, 163.4f, -6.4f, 0.36f}}}},
    {"05220020",
     Tissue::Vein,
     Sides::Both,
     {{{4.6f, 145.0f, 3.3f, 0.34f},
       {5.2f, 149.6f, 3.4f, 0.3f},
       {5.0f, 154.2f, 3.2f, 0.26f},
       {5.7f, 157.6f, 2.6f, 0.2f}}}},
    {"05620010",
     Tissue::Vein,
     Sides::Both,
     {{{3.9f, 144.3f, 3.5f, 0.66f},
       {6.6f, 144.2f, 4.0f, 0.62f},
       {10.4f, 141.9f, 4.1f, 0.58f},
       {14.2f, 138.3f, 2.7f, 0.52f},
       {16.9f, 133.5f, 0.8f, 0.44f},
       {19.2f, 125.5f, 0.4f, 0.38f},
       {21.1f, 116.5f, 0.9f, 0.34f},
       {22.4f, 111.5f, 1.0f, 0.3f},
       {23.4f, 106.5f, 0.9f, 0.22f}}}},
    {"05620020",
     Tissue::Vein,
     Sides::Both,
     {{{10.8f, 141.8f, 4.1f, 0.34f},
       {13.4f, 141.9f, 4.6f, 0.34f},
       {16.6f, 139.8f, 3.4f, 0.34f},
       {19.7f, 134.2f, 2.4f, 0.33f},
       {21.8f, 125.0f, 1.8f, 0.31f},
       {23.7f, 116.0f, 1.6f, 0.29f},
       {25.6f, 110.5f, 0.6f, 0.26f},
       {27.4f, 104.3f, 0.8f, 0.24f},
       {28.4f, 97.3f, 0.8f, 0.22f},
       {28.9f, 91.3f, 1.2f, 0.19f},
       {29.2f, 87.4f, 1.5f, 0.17f},
       {29.3f, 84.2f, 2.0f, 0.15f}}}},
    {"05130010",
     Tissue::Vein,
     Sides::One,
     {{{0, 163.4f, -6.4f, 0.36f},
       {0, 167.8f, -6.0f, 0.34f},
       {0, 170.4f, -3.6f, 0.32f},
       {0, 171.2f, 0.8f, 0.28f},
       {0, 170.0f, 5.0f, 0.22f},
       {0, 167.2f, 7.8f, 0.14f}}}},
};

/// These are moved onto the skull's surface.
const Vessel VesselsOnSkull[] = {
    {"04120050",
     Tissue::Artery,
     Sides::Both,
     {{{7.5f, 160.0f, 2.9f, 0.17f},
       {7.3f, 163.0f, 3.6f, 0.15f},
       {7.0f, 166.0f, 4.6f, 0.13f},
       {6.4f, 168.5f, 6.6f, 0.11f},
       {5.4f, 170.4f, 7.6f, 0.08f}}}},
    {"04120060",
     Tissue::Artery,
     Sides::Both,
     {{{7.4f, 162.4f, 3.4f, 0.13f},
       {7.3f, 165.5f, 1.8f, 0.12f},
       {7.0f, 169.0f, 0.4f, 0.10f},
       {5.6f, 171.5f, -0.6f, 0.07f}}}},
};

Curve OntoSkull(Curve course) {
    for (vec4& point : course.points)
        point = vec4(HeadAt + Onto(Skull, vec3(point) - HeadAt, point.w), point.w);
    return course;
}

} // namespace

Parts MakeVessels() {
    Parts parts = MakeTrunkVessels();
    Append(parts, MakeGreatVessels());
    Append(parts, MakeHeartVessels());
    Append(parts, MakeLimbVessels());
    for (const Vessel& vessel : Vessels)
        AppendTree(parts, {vessel.id, vessel.tissue, vessel.sides, {vessel.course}});
    for (Vessel vessel : VesselsOnSkull) {
        vessel.course = OntoSkull(vessel.course);
        AppendTree(parts, {vessel.id, vessel.tissue, vessel.sides, {vessel.course}});
    }
    for (int i = 1; i + 1 < RibPairs; ++i) {
        const RibCourse rib = CourseOfRib(i);
        const int number = 110 + i * 10;
        AppendPair(parts,
                   {Tube(BelowRib(rib, 1.1f, 0.14f, 0.07f), 60), Tissue::Artery, PartId("0432", number)});
        AppendPair(parts,
                   {Tube(BelowRib(rib, 0.85f, 0.16f, 0.08f), 60), Tissue::Vein, PartId("0532", number)});
    }
    return parts;
}

} // namespace Drawing
