#include "authoring/drawing/body/Nerves.h"

#include "authoring/drawing/body/Chest.h"
#include "authoring/drawing/body/CranialNerves.h"
#include "authoring/drawing/body/DeepBrain.h"
#include "authoring/drawing/body/Gyri.h"
#include "authoring/drawing/body/LowerBrain.h"
#include "authoring/drawing/body/Meninges.h"
#include "authoring/drawing/body/SpinalCord.h"
#include "authoring/drawing/body/Spine.h"

namespace Drawing {

namespace {

/// Behind the vertebrae's bodies, down to the second one of the loin.
Curve SpinalCord() {
    Curve cord;
    for (int i = 0; i < 21; ++i) {
        const float behind = i < NeckVertebrae ? 1.9f : i < NeckVertebrae + ChestVertebrae ? 2.4f : 2.9f;
        const vec3 at = SpineAt(VertebraHeights()[i]) - vec3(0, 0, behind);
        cord.points.push_back(vec4(at, i < 8 ? 0.55f : 0.45f));
    }
    return cord;
}

void AppendNerve(Parts& parts, const Curve& course) {
    const int rings = 18 * int(course.points.size());
    AppendPair(parts, {Tube(course, rings, 12), Tissue::Nerve, ""});
}

/// From the armpit to the hand.
const Curve NervesOfArm[] = {
    // The median nerve, through the middle of the forearm and the carpal tunnel.
    {{{14.6f, 138.6f, 1.0f, 0.25f},
      {17.2f, 131.0f, 0.2f, 0.23f},
      {19.5f, 121.5f, -0.1f, 0.21f},
      {21.3f, 113.5f, -0.1f, 0.19f},
      {22.8f, 107.4f, -0.7f, 0.18f},
      {24.1f, 101.6f, 0.5f, 0.17f},
      {25.7f, 94.0f, 2.2f, 0.16f},
      {26.8f, 90.3f, 3.3f, 0.15f},
      {27.7f, 86.1f, 4.3f, 0.15f},
      {28.2f, 83.4f, 4.8f, 0.12f},
      {29.5f, 79.8f, 5.3f, 0.09f},
      {30.2f, 77.6f, 5.3f, 0.06f}}},
    // The ulnar nerve, behind the inner epicondyle.
    {{{14.4f, 137.8f, 0.2f, 0.24f},
      {16.8f, 130.5f, -1.0f, 0.22f},
      {18.9f, 122.0f, -2.5f, 0.20f},
      {20.3f, 115.2f, -3.9f, 0.18f},
      {20.4f, 112.3f, -4.0f, 0.17f},
      {20.6f, 110.2f, -2.8f, 0.17f},
      {21.4f, 106.0f, -1.4f, 0.16f},
      {22.8f, 99.3f, 0.4f, 0.15f},
      {24.1f, 92.6f, 2.0f, 0.14f},
      {24.9f, 88.9f, 3.1f, 0.13f},
      {25.7f, 86.1f, 4.2f, 0.12f},
      {25.9f, 83.2f, 4.9f, 0.10f},
      {25.9f, 77.6f, 5.3f, 0.06f}}},
    // The radial nerve, around the back of the upper arm.
    {{{14.5f, 138.0f, -0.8f, 0.25f},
      {16.9f, 133.5f, -2.8f, 0.23f},
      {19.4f, 128.0f, -4.0f, 0.22f},
      {22.0f, 122.5f, -4.1f, 0.20f},
      {23.7f, 117.5f, -2.2f, 0.19f},
      {25.0f, 111.8f, -1.2f, 0.17f},
      {25.6f, 107.9f, -0.4f, 0.15f},
      {27.2f, 100.2f, 0.8f, 0.13f},
      {28.5f, 94.3f, 1.4f, 0.12f},
      {29.2f, 89.3f, 1.7f, 0.10f},
      {29.4f, 85.2f, 2.0f, 0.08f},
      {30.2f, 81.4f, 2.9f, 0.05f}}},
};

/// The lower neck's nerves meet below the collarbone and go on into the arm as three.
void AppendArmNerves(Parts& parts, const Curve& cord) {
    const vec3 meeting(7.6f, 144.4f, 0.6f);
    for (int i = 3; i < 8; ++i) {
        const vec3 root(cord.points[i]);
        AppendNerve(parts,
                    {{vec4(root + vec3(0.3f, 0, 0.3f), 0.22f), vec4(root + vec3(2.2f, -0.7f, 1.0f), 0.22f),
                      vec4(mix(root, meeting, 0.62f) + vec3(0, 0.5f, 0.4f), 0.22f),
                      vec4(meeting + vec3(0, (5 - i) * 0.28f, 0), 0.24f)}});
    }
    for (const Curve& nerve : NervesOfArm) {
        Curve course{{vec4(meeting, 0.26f), {11.0f, 142.6f, 1.4f, 0.26f}}};
        course.points.insert(course.points.end(), nerve.points.begin(), nerve.points.end());
        AppendNerve(parts, course);
    }
}

void AppendNeckNerves(Parts& parts, const Curve& cord) {
    for (int i = 1; i < 4; ++i) {
        const vec3 root(cord.points[i]);
        AppendNerve(parts, {{vec4(root, 0.14f), vec4(root + vec3(2.6f, -0.8f, 1.6f), 0.13f),
                             vec4(root + vec3(4.4f, 1.2f + i, 2.0f), 0.11f),
                             vec4(root + vec3(5.4f, 4.4f + i, 0.8f), 0.08f)}});
    }
}

void AppendRibNerves(Parts& parts, const Curve& cord) {
    for (int i = 0; i < RibPairs; ++i) {
        Curve course = BelowRib(CourseOfRib(i), 0.9f, 0.15f, 0.07f);
        course.points.insert(course.points.begin(), vec4(vec3(cord.points[NeckVertebrae + i]), 0.16f));
        AppendNerve(parts, course);
    }
}

} // namespace

Parts MakeNerves(float cell) {
    const Curve cord = SpinalCord();
    Parts parts = MakeGyri(cell);
    Append(parts, MakeDeepBrain(cell));
    Append(parts, MakeLowerBrain(cell));
    Append(parts, MakeMeninges());
    Append(parts, MakeCranialNerves());
    Append(parts, MakeSpinalCord());
    AppendNeckNerves(parts, cord);
    AppendArmNerves(parts, cord);
    AppendRibNerves(parts, cord);
    return parts;
}

Parts JoinNerves(Parts parts) {
    Part sides[] = {{{}, Tissue::Nerve, "07320010"}, {{}, Tissue::Nerve, "07310010"}};
    int side = 0; // each left one is followed by its mirror image
    for (const Part& part : parts) {
        if (part.id.empty())
            sides[side++ % 2].mesh.Append(part.mesh);
    }
    std::erase_if(parts, [](const Part& part) { return part.id.empty(); });
    parts.insert(parts.end(), std::begin(sides), std::end(sides));
    return parts;
}

} // namespace Drawing
