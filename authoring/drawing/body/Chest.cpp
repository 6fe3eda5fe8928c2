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
    {5.7f, {3.3f, 141.4f, 5.4f}, {1.7f, 141.3f, 6.0f}},
    {8.9f, {5.0f, 137.5f, 8.0f}, {1.7f, 138.5f, 7.2f}},
    {11.0f, {6.0f, 133.9f, 9.7f}, {1.7f, 135.7f, 8.4f}},
    {12.3f, {6.9f, 130.5f, 10.6f}, {1.75f, 133.1f, 9.1f}},
    {13.2f, {7.9f, 127.2f, 11.0f}, {1.75f, 130.7f, 9.52f}},
    {13.7f, {9.1f, 124.0f, 10.7f}, {1.75f, 128.6f, 9.94f}},
    {13.9f, {10.5f, 121.0f, 9.6f}, {1.75f, 127.0f, 10.36f}},
    {13.8f, {11.5f, 118.2f, 7.9f}, {7.0f, 122.2f, 10.5f}},
    {13.4f, {12.0f, 115.6f, 5.6f}, {9.0f, 119.3f, 8.9f}},
    {12.6f, {11.9f, 113.4f, 3.2f}, {10.3f, 116.6f, 6.7f}},
    {11.3f, {10.9f, 112.6f, -0.6f}, {}},
    {8.8f, {8.6f, 111.6f, -4.4f}, {}},
};
constexpr int FirstFreeRib = 10, FirstRibWithoutBreastbone = 7;

Curve CartilageOfRib(int index) {
    const vec3 end = Ribs[index].end, goal = Ribs[index].cartilageEnd;
    if (index < 3)
        return {{vec4(end, 0), vec4(mix(end, goal, 0.5f) + vec3(0.1f, 0, 0.45f), 0), vec4(goal, 0)}};
    if (index >= FirstRibWithoutBreastbone) {
        const vec3 middle(mix(end.x, goal.x, 0.45f), end.y - 0.2f, mix(end.z, goal.z, 0.5f) + 0.3f);
        return {{vec4(end, 0), vec4(middle, 0), vec4(goal, 0)}};
    }
    // It first goes on downwards with the rib, then climbs to the breastbone.
    const vec3 lowest(mix(end.x, goal.x, 0.38f), end.y - 0.10f - 0.075f * (index - 3),
                      mix(end.z, goal.z, 0.45f) + 0.5f);
    const vec3 climbing = mix(lowest, goal, 0.55f) + vec3(0, -0.15f, 0.2f);
    return {{vec4(end, 0), vec4(lowest, 0), vec4(climbing, 0), vec4(goal, 0)}};
}

Part SweepRib(const Curve& course, Profile profile, int index, Tissue tissue) {
    profile.widthTowards = [&](float t) {
        return cross(course.Direction(t), OutOfChest(vec3(course.At(t))));
    };
    const int first = tissue == Tissue::Bone ? 110 : 310;
    return {Sweep(course, profile), tissue, PartId("0132", first + index * 10)};
}

float RoundedPlate(vec3 p, vec2 halfSize, float halfThickness, float corner) {
    const vec2 beyond = glm::abs(vec2(p)) - halfSize;
    return Plate(Plate(beyond.x, beyond.y, corner), std::abs(p.z) - halfThickness + 0.05f * p.x * p.x, 0.2f);
}

/// In its own plane: x across, y along.
float Breastbone(vec3 p) {
    const vec3 top = p - vec3(0, 6.1f, 0), body = p + vec3(0, 1.9f, 0);
    const float topWidth = mix(0.78f, 1.22f, Saturate(top.y / 4.6f + 0.5f));
    float handle = RoundedPlate({top.x / topWidth, top.y, top.z}, {2.45f, 2.35f}, 0.55f, 0.8f) * 0.8f;
    handle = Carve(handle, Ball(top - vec3(0, 3.3f, 0), 1.35f), 0.4f);
    const float notched = 1 + 0.10f * std::cos(body.y * 1.9f) - 0.10f * Saturate(body.y / 5);
    const float blade = RoundedPlate({body.x / notched, body.y, body.z}, {1.72f, 5.25f}, 0.46f, 0.9f) * 0.85f;
    const float tip = Rod(p, {0, -6.9f, 0}, {0, -9.6f, -0.3f}, 0.55f, 0.28f);
    return Join(Join(handle, blade, 0.35f), tip, 0.5f);
}

} // namespace

RibCourse CourseOfRib(int index) {
    const float width = Ribs[index].halfWidth;
    const vec3 end = Ribs[index].end;
    const float top = VertebraHeights()[NeckVertebrae + index] + 0.5f, joint = SpineAt(top).z - 1.2f;
    RibCourse rib;
    // `drop` and `forward` are parts of the way from the spine to the rib's end.
    const auto add = [&](float x, float drop, float forward, float back = 0) {
        rib.bone.points.push_back({x, mix(top, end.y, drop), mix(joint, end.z, forward) - back, 0});
    };
    add(1.9f, 0, 0);
    if (index >= FirstFreeRib) {
        add(4.4f, 0.12f, 0, 1.6f);
        add(width * 0.72f, 0.42f, 0, 0.9f);
        add(mix(width * 0.9f, end.x, 0.5f), 0.78f, 0.62f);
        add(end.x, 1, 1);
        return rib;
    }
    const float back = min(2.6f, 1.0f + index * 0.5f);
    add(3.6f + 0.06f * index, 0.03f, 0, back * 0.75f);
    add(width * 0.60f, 0.11f, 0, back);
    add(width * 0.90f, 0.28f, 0.13f);
    add(width, 0.48f, 0.42f);
    add(mix(width, end.x, 0.22f), 0.70f, 0.72f);
    add(mix(width, end.x, 0.58f), 0.87f, 0.90f);
    add(end.x, 1, 1);
    rib.cartilage = CartilageOfRib(index);
    return rib;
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
        const float breadth = i < FirstFreeRib ? 0.66f : 0.54f;
        const auto bone = [&](float t) {
            const float neck = smoothstep(0.0f, 0.16f, t), end = smoothstep(0.9f, 1.0f, t);
            return vec2(mix(0.38f, breadth, neck) + 0.06f * end, 0.34f + 0.08f * end);
        };
        AppendPair(parts, SweepRib(rib.bone, {bone, {}, 130, 20, 2.4f}, i, Tissue::Bone));
        if (rib.cartilage.points.empty())
            continue;
        const float narrow = i < FirstRibWithoutBreastbone ? 0.86f : 0.55f;
        const auto cartilage = [&](float t) { return vec2(0.68f, 0.42f) * mix(1.0f, narrow, t); };
        AppendPair(parts, SweepRib(rib.cartilage, {cartilage, {}, 60, 18, 2.3f}, i, Tissue::Cartilage));
    }
    return parts;
}

Part MakeBreastbone(float cell) {
    const vec3 top(0, 142.8f, 5.3f), bottom(0, 126.5f, 10.6f), side(1, 0, 0);
    const vec3 up = normalize(top - bottom), front = normalize(cross(side, up));
    const mat4 place(vec4(side, 0), vec4(up, 0), vec4(front, 0), vec4(mix(bottom, top, 0.47f), 1));
    const Mesh mesh = Polygonise(Breastbone, {{-3.6f, -10.3f, -1.2f}, {3.6f, 9.2f, 1.2f}}, cell);
    return {mesh.Transformed(place), Tissue::Bone, "01330010"};
}

} // namespace Drawing
