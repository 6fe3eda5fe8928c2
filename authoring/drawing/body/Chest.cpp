#include "authoring/drawing/body/Chest.h"

#include "authoring/drawing/body/Spine.h"

namespace Drawing {

namespace {

struct RibMeasures {
    float halfWidth;   // of the chest, where the rib is widest
    vec3 end;          // where the bone ends
    vec3 cartilageEnd; // on the breastbone, or on the cartilage above
};

constexpr RibMeasures Ribs[RibPairs] = {
    {5.7f, {3.3f, 141.4f, 5.4f}, {2.35f, 141.23f, 5.77f}},
    {8.9f, {5.3f, 138.2f, 7.1f}, {1.62f, 138.42f, 6.91f}},
    {11.0f, {6.3f, 134.9f, 8.5f}, {1.60f, 135.50f, 7.80f}},
    {12.3f, {7.2f, 131.5f, 9.3f}, {1.68f, 132.92f, 8.58f}},
    {13.2f, {8.2f, 128.0f, 9.7f}, {1.74f, 130.60f, 9.28f}},
    {13.7f, {9.4f, 124.6f, 9.6f}, {1.66f, 128.78f, 9.83f}},
    {13.9f, {10.5f, 121.0f, 9.0f}, {1.20f, 127.82f, 10.12f}},
    {13.8f, {11.5f, 118.2f, 7.5f}, {7.0f, 122.2f, 10.5f}},
    {13.4f, {12.0f, 115.6f, 5.6f}, {9.0f, 119.3f, 8.9f}},
    {12.6f, {11.9f, 113.4f, 3.2f}, {10.3f, 116.6f, 6.7f}},
    {11.3f, {10.9f, 112.6f, -0.6f}, {}},
    {8.8f, {8.6f, 111.6f, -4.4f}, {}},
};
constexpr int FirstFreeRib = 10, FirstRibWithoutBreastbone = 7;

/// Leaves one place and reaches the other in the directions of these two ways, the longer the more slowly.
Curve Bow(vec3 from, vec3 leaving, vec3 to, vec3 arriving) {
    constexpr int Pieces = 8;
    const vec3 second = from + leaving, third = to - arriving;
    Curve bow;
    for (int i = 0; i <= Pieces; ++i) {
        const float t = float(i) / Pieces;
        const vec3 a = mix(from, second, t), b = mix(second, third, t), c = mix(third, to, t);
        bow.points.push_back(vec4(mix(mix(a, b, t), mix(b, c, t), t), 0));
    }
    return bow;
}

Curve BoneOfRib(int index) {
    const float width = Ribs[index].halfWidth;
    const vec3 end = Ribs[index].end;
    const float top = VertebraHeights()[NeckVertebrae + index] + 0.5f, joint = SpineAt(top).z - 1.2f;
    Curve bone;
    // `drop` and `forward` are parts of the way from the spine to the rib's end.
    const auto add = [&](float x, float drop, float forward, float back = 0) {
        bone.points.push_back({x, mix(top, end.y, drop), mix(joint, end.z, forward) - back, 0});
    };
    add(1.9f, 0, 0);
    if (index >= FirstFreeRib) {
        add(4.4f, 0.12f, 0, 1.6f);
        add(width * 0.72f, 0.42f, 0, 0.9f);
        add(mix(width * 0.9f, end.x, 0.5f), 0.78f, 0.62f);
        add(end.x, 1, 1);
        return bone;
    }
    const float back = min(2.0f, 1.0f + index * 0.4f);
    add(min(3.6f + 0.06f * index, 0.5f * width), 0.03f, 0, back * 0.75f);
    add(width * 0.60f, 0.11f, 0, back);
    add(width * 0.90f, 0.28f, 0.13f);
    add(width, 0.52f, 0.42f);
    add(mix(width, end.x, 0.22f), 0.78f, 0.755f);
    add(mix(width, end.x, 0.58f), 0.94f, 0.93f);
    add(end.x, 1, 1);
    return bone;
}

/// It leads on as the rib does, bends and climbs: to the breastbone, or to the cartilage above, on which it
/// leans.
Curve CartilageOfRib(int index) {
    const vec3 end = Ribs[index].end, onwards = BoneOfRib(index).Direction(1);
    if (index >= FirstRibWithoutBreastbone) {
        const Curve above = CartilageOfRib(index - 1);
        const float place = index == FirstRibWithoutBreastbone ? 0.60f : 0.62f;
        const vec3 along = above.Direction(place),
                   contact = vec3(above.At(place)) - vec3(-0.2f, 0.62f, 0.05f);
        const float way = length(contact - end);
        return Bow(end, onwards * way * 0.42f, contact, along * way * 0.45f);
    }
    const vec3 goal = Ribs[index].cartilageEnd;
    // The lower it is, the steeper it has to climb.
    const float way = length(goal - end), climb = smoothstep(0.5f, 5.0f, float(index));
    const vec3 arriving = normalize(vec3(-1, mix(-0.05f, 1.05f, climb), mix(-0.4f, -0.2f, climb)));
    return Bow(end, onwards * way * mix(0.38f, 0.48f, climb), goal,
               arriving * way * mix(0.38f, 0.42f, climb));
}

/// Ribs stand upright, but the uppermost ones lie flat.
Part SweepRib(const Curve& course, Profile profile, int index, Tissue tissue) {
    const float flatness = index == 0 ? 0.85f : index == 1 ? 0.45f : index == 2 ? 0.15f : 0.05f;
    profile.widthTowards = [&](float t) {
        const vec3 out = OutOfChest(vec3(course.At(t)));
        return mix(normalize(cross(course.Direction(t), out)), -out, flatness);
    };
    const int first = tissue == Tissue::Bone ? 110 : 310;
    return {Sweep(course, profile), tissue, PartId("0132", first + index * 10)};
}

/// Where the rib touches the vertebra's transverse process.
float TubercleOf(const Curve& rib) {
    constexpr float ToSide = 3.0f;
    float t = 0;
    while (rib.At(t).x < ToSide)
        t += 0.005f;
    return t;
}

// Half of what they measure where bone and cartilage meet.
constexpr float ThicknessOfCartilage = 0.33f;
float BreadthOfRib(int index) { return index == 0 ? 0.80f : 0.68f; }

Part RibBone(const RibCourse& rib, int index) {
    const bool isFree = index >= FirstFreeRib;
    const float breadth = isFree ? 0.52f : BreadthOfRib(index), tubercle = TubercleOf(rib.bone);
    const auto size = [&](float t) {
        const float head = Hill(t, 0, 0.03f), neck = smoothstep(0.3f * tubercle, 2.2f * tubercle, t),
                    end = isFree ? 0 : smoothstep(0.86f, 1.0f, t);
        return vec2(mix(0.36f, breadth, neck) + 0.10f * head,
                    mix(mix(0.29f, 0.25f, neck) + 0.13f * head, ThicknessOfCartilage, end));
    };
    const auto relief = [&](float t, float angle) {
        const float back = isFree ? 0 : 0.7f * Hill(t, tubercle, 0.02f) * Hill(angle, 1.5f * Pi, 0.8f);
        // The groove for nerve and vessels, inside along the lower edge.
        const float way = smoothstep(tubercle, 0.25f, t) * smoothstep(0.8f, 0.6f, t);
        return back - (index < 2 ? 0 : 0.42f * way * Hill(angle, 0.72f * Pi, 0.35f));
    };
    Part bone = SweepRib(rib.bone, {size, {}, 120, 20, 2.3f, relief}, index, Tissue::Bone);
    const auto at = [&](float t) { return vec3(rib.bone.At(t)); };
    const vec3 behind = at(tubercle) + vec3(0.15f, 0, -0.3f), bend(rib.bone.points[2]);
    bone.landmarks = {{"Head of rib", at(0), at(0), isFree ? 0.45f : 0.6f}};
    if (isFree)
        return bone;
    bone.landmarks.push_back({"Neck of rib", at(0.45f * tubercle), at(0.7f * tubercle), 0.6f});
    bone.landmarks.push_back({"Tubercle of rib", behind, behind, 0.75f});
    if (index > 0) // the first one bends at its tubercle
        bone.landmarks.push_back({"Angle of rib", bend, bend, 0.75f});
    return bone;
}

/// Half its breadth and half its thickness at the breastbone, or on the cartilage above.
vec2 EndOfCartilage(int index) {
    if (index >= FirstRibWithoutBreastbone)
        return {0.34f, 0.26f};
    return {index == 0 ? 0.62f : index < 5 ? 0.50f : 0.44f, 0.38f};
}

constexpr float HandleMeetsBlade = 4.42f; // how high, in the breastbone's own plane

/// In its own plane: x across, y along. Outlines tell the left half, from above.
float Breastbone(vec3 p) {
    // Between two ribs the edge draws in.
    static const std::vector<vec2> handleOutline = Rounded({{-0.8f, 8.05f},
                                                            {0.0f, 8.05f},
                                                            {0.6f, 8.2f},
                                                            {1.1f, 8.65f},
                                                            {1.5f, 8.85f},
                                                            {2.0f, 8.5f},
                                                            {2.45f, 8.1f},
                                                            {2.6f, 7.5f},
                                                            {2.3f, 6.85f},
                                                            {1.85f, 6.1f},
                                                            {1.6f, 5.4f},
                                                            {1.62f, 4.95f},
                                                            {1.72f, 4.5f},
                                                            {1.3f, 4.22f},
                                                            {-0.8f, 4.22f}}),
                                   bladeOutline = Rounded(
                                       {{-0.8f, 4.62f}, {1.3f, 4.62f},  {1.72f, 4.3f},   {1.52f, 3.5f},
                                        {1.36f, 2.6f},  {1.5f, 1.9f},   {1.74f, 1.35f},  {1.6f, 0.7f},
                                        {1.5f, 0.0f},   {1.66f, -0.8f}, {1.86f, -1.35f}, {1.74f, -2.0f},
                                        {1.68f, -2.6f}, {1.82f, -3.2f}, {1.95f, -3.8f},  {1.82f, -4.5f},
                                        {1.78f, -5.0f}, {1.86f, -5.8f}, {1.55f, -6.5f},  {1.25f, -6.95f},
                                        {0.7f, -7.2f},  {-0.8f, -7.2f}}),
                                   tipOutline = Rounded({{-0.5f, -6.4f},
                                                         {0.95f, -6.5f},
                                                         {0.72f, -7.4f},
                                                         {0.66f, -8.1f},
                                                         {0.42f, -9.0f},
                                                         {0, -9.5f},
                                                         {-0.5f, -9.2f}});
    const vec2 left(std::abs(p.x), p.y);
    const auto plate = [&](const std::vector<vec2>& outline, float middle, float halfThickness) {
        return Plate(Polygon(left, outline), std::abs(p.z - middle) - halfThickness, 0.34f);
    };
    // The handle leans back, so that an edge can be felt where it meets the blade.
    const float hollow = 0.10f * Hill(p.x, 0, 0.8f);
    const float handle =
        plate(handleOutline, 0.16f - 0.13f * max(p.y - 4.6f, 0.0f) - 0.12f * Hill(p.x, 0, 1.2f),
              mix(0.46f, 0.64f, Saturate((p.y - 5) / 3)));
    // Once four pieces: a low ridge crosses it at every rib.
    const float ridges = Hill(p.y, 1.37f, 0.45f) + Hill(p.y, -1.32f, 0.45f) + Hill(p.y, -3.73f, 0.45f);
    const float blade =
        plate(bladeOutline, 0.12f - 0.02f * max(4.6f - p.y, 0.0f), 0.42f + 0.13f * ridges - hollow);
    const float tip =
        plate(tipOutline, -0.22f - 0.07f * (-6.9f - p.y), 0.24f - 0.03f * Saturate(-7.5f - p.y));
    // The joints between the three can be seen.
    const float seams = 0.12f * Hill(p.y, HandleMeetsBlade, 0.14f) + 0.08f * Hill(p.y, -6.95f, 0.14f);
    const float angle =
        0.14f * (Hill(p.y, 4.85f, 0.30f) + Hill(p.y, 4.0f, 0.30f)) * smoothstep(0.0f, 0.3f, p.z);
    return Join(Join(handle, blade, 0.22f), tip, 0.45f) + seams - angle;
}

} // namespace

RibCourse CourseOfRib(int index) {
    return {BoneOfRib(index), index < FirstFreeRib ? CartilageOfRib(index) : Curve{}};
}

vec3 OutOfChest(vec3 p) { return normalize(vec3(p.x, 0, p.z + 1.0f)); }

Curve BelowRib(const RibCourse& rib, float distance, float startRadius, float endRadius) {
    constexpr int Pieces = 14;
    Curve course;
    for (int i = 0; i <= Pieces; ++i) {
        const float t = 0.04f + 0.92f * i / Pieces;
        const vec3 p(rib.bone.At(t)), out = OutOfChest(p), edge = cross(rib.bone.Direction(t), out);
        const vec3 down = edge.y > 0 ? -edge : edge;
        course.points.push_back(vec4(p + down * distance - out * 0.1f, mix(startRadius, endRadius, t)));
    }
    return course;
}

Parts MakeRibs() {
    Parts parts;
    for (int i = 0; i < RibPairs; ++i) {
        const RibCourse rib = CourseOfRib(i);
        AppendPair(parts, RibBone(rib, i));
        if (rib.cartilage.points.empty())
            continue;
        const vec2 start(BreadthOfRib(i), ThicknessOfCartilage), end = EndOfCartilage(i);
        const auto cartilage = [&](float t) { return mix(start, end, smoothstep(0.0f, 1.0f, t)); };
        AppendPair(parts, SweepRib(rib.cartilage, {cartilage, {}, 60, 20, 2.3f}, i, Tissue::Cartilage));
    }
    return parts;
}

Part MakeBreastbone(float cell) {
    const vec3 top(0, 142.8f, 5.3f), bottom(0, 126.5f, 10.6f), side(1, 0, 0);
    const vec3 up = normalize(top - bottom), front = normalize(cross(side, up));
    const mat4 place(vec4(side, 0), vec4(up, 0), vec4(front, 0), vec4(mix(bottom, top, 0.47f), 1));
    const mat4 toBone = glm::inverse(place);
    std::vector<Landmark> notches; // for the last pieces of cartilages
    for (int i = 0; i < FirstRibWithoutBreastbone; ++i) {
        const Curve course = CourseOfRib(i).cartilage;
        const vec3 end(toBone * vec4(vec3(course.At(1)), 1)), before(toBone * vec4(vec3(course.At(0.9f)), 1));
        notches.push_back({"Costal notches", mix(end, before, 0.25f), before, 0.5f});
    }
    const vec3 collarbone(toBone * vec4(2.1f, 142.95f, 5.4f, 1));
    const auto notched = [&](vec3 p) {
        const vec3 left = OnLeft(p);
        float bone = Carve(Breastbone(p), Ellipsoid(left - collarbone, {0.95f, 0.93f, 1.1f}), 0.15f);
        for (const Landmark& notch : notches)
            bone = Carve(bone, Rod(left, notch.from, notch.to, 0.38f), 0.12f);
        return bone;
    };
    Mesh mesh = Polygonise(notched, {{-3.6f, -10.0f, -1.6f}, {3.6f, 9.6f, 1.2f}}, min(cell, 0.13f), 2.0f);
    mesh.Polish(2);
    std::vector<Landmark> landmarks = std::move(notches);
    landmarks.push_back({"Clavicular notch", collarbone, collarbone, 1.3f});
    landmarks.push_back(
        {"Sternal angle", {0, HandleMeetsBlade, 0.5f}, {1.5f, HandleMeetsBlade, 0.5f}, 0.24f, {0, 0, 1}});
    for (const auto& [height, halfWidth] : {std::pair(7.2f, 1.9f), {6.3f, 1.5f}, {5.4f, 1.15f}})
        landmarks.push_back({"Manubrium of sternum", {0, height, 0}, {halfWidth, height, 0}, 1.1f});
    return Transformed({.mesh = mesh, .id = "01330010", .landmarks = OnBothSides(landmarks)}, place);
}

} // namespace Drawing
