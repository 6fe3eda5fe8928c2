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
    {5.7f, {3.3f, 141.4f, 5.4f}, {2.35f, 141.3f, 5.75f}},
    {8.9f, {5.0f, 137.5f, 8.0f}, {1.7f, 138.5f, 7.2f}},
    {11.0f, {6.0f, 133.9f, 9.7f}, {1.7f, 135.7f, 8.4f}},
    {12.3f, {6.9f, 130.5f, 10.6f}, {1.75f, 133.1f, 9.1f}},
    {13.2f, {7.9f, 127.2f, 11.0f}, {1.75f, 130.7f, 9.52f}},
    {13.7f, {9.1f, 124.0f, 10.7f}, {1.75f, 128.6f, 9.94f}},
    {13.9f, {10.5f, 121.0f, 9.6f}, {1.30f, 127.7f, 10.3f}},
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
    if (index >= FirstRibWithoutBreastbone) { // below the cartilage above, along which it leans
        const vec3 above(CartilageOfRib(index - 1).At(0.5f));
        const vec3 contact = above - vec3(-0.15f, 0.62f, 0.10f);
        const vec3 corner(mix(end.x, contact.x, 0.35f) - 0.15f, end.y - 0.45f,
                          mix(end.z, contact.z, 0.5f) + 0.35f);
        return {{vec4(end, 0), vec4(corner, 0), vec4(contact, 0)}};
    }
    // It first goes on downwards with the rib, then climbs to the breastbone.
    const vec3 lowest(mix(end.x, goal.x, 0.38f), end.y - 0.10f - 0.075f * (index - 3),
                      mix(end.z, goal.z, 0.45f) + 0.5f);
    const vec3 climbing = mix(lowest, goal, 0.55f) + vec3(0, -0.15f, 0.2f);
    return {{vec4(end, 0), vec4(lowest, 0), vec4(climbing, 0), vec4(goal, 0)}};
}

/// 1 where it lies in the middle of a soft hill of this width.
float Hill(float place, float middle, float width) {
    const float away = (place - middle) / width;
    return std::exp(-away * away);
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

Part RibBone(const RibCourse& rib, int index) {
    const bool isFree = index >= FirstFreeRib;
    const float breadth = isFree ? 0.52f : index == 0 ? 0.80f : 0.68f, tubercle = TubercleOf(rib.bone);
    const auto size = [&](float t) {
        const float head = Hill(t, 0, 0.03f), neck = smoothstep(0.3f * tubercle, 2.2f * tubercle, t),
                    end = smoothstep(0.9f, 1.0f, t);
        return vec2(mix(0.36f, breadth, neck) + 0.10f * head + 0.04f * end,
                    mix(0.29f, 0.25f, neck) + 0.13f * head + 0.12f * end);
    };
    const auto relief = [&](float t, float angle) {
        const float back = isFree ? 0 : 0.7f * Hill(t, tubercle, 0.02f) * Hill(angle, 1.5f * Pi, 0.8f);
        // The groove for nerve and vessels, inside along the lower edge.
        const float way = smoothstep(tubercle, 0.25f, t) * smoothstep(0.8f, 0.6f, t);
        return back - (index < 2 ? 0 : 0.42f * way * Hill(angle, 0.72f * Pi, 0.35f));
    };
    return SweepRib(rib.bone, {size, {}, 120, 20, 2.3f, relief}, index, Tissue::Bone);
}

/// The left half's outline, from above; y runs along the bone.
std::vector<vec2> Outline(const std::vector<vec2>& corners) {
    constexpr int Pieces = 28;
    Curve curve;
    for (const vec2& corner : corners)
        curve.points.push_back({corner, 0, 0});
    std::vector<vec2> outline;
    for (int i = 0; i <= Pieces; ++i)
        outline.push_back(vec2(curve.At(float(i) / Pieces)));
    return outline;
}

/// In its own plane: x across, y along.
float Breastbone(vec3 p) {
    static const std::vector<vec2>
        handleOutline = Outline({{-0.6f, 8.15f},
                                 {0.5f, 8.2f},
                                 {1.2f, 8.6f},
                                 {1.9f, 8.9f},
                                 {2.5f, 8.4f},
                                 {2.35f, 7.4f},
                                 {1.85f, 6.2f},
                                 {1.65f, 5.2f},
                                 {1.55f, 4.65f},
                                 {-0.6f, 4.65f}}),
        bladeOutline = Outline({{-0.6f, 4.45f},
                                {1.50f, 4.45f},
                                {1.42f, 3.4f},
                                {1.35f, 2.2f},
                                {1.45f, 0.6f},
                                {1.65f, -1.0f},
                                {1.95f, -2.8f},
                                {1.95f, -4.8f},
                                {1.55f, -6.4f},
                                {0.75f, -7.1f},
                                {-0.6f, -7.15f}}),
        tipOutline = Outline(
            {{-0.4f, -6.7f}, {0.55f, -6.8f}, {0.72f, -7.7f}, {0.50f, -8.8f}, {0, -9.5f}, {-0.5f, -9.2f}});
    constexpr float Rounding = 0.1f;
    const vec2 left(std::abs(p.x), p.y);
    const auto plate = [&](const std::vector<vec2>& outline, float middle, float halfThickness) {
        return Plate(Polygon(left, outline) - Rounding, std::abs(p.z - middle) - halfThickness, 0.3f);
    };
    // The handle leans back, so that an edge can be felt where it meets the blade.
    const float handle = plate(handleOutline, 0.10f - 0.07f * max(p.y - 4.6f, 0.0f),
                               mix(0.48f, 0.66f, Saturate((p.y - 5) / 3)));
    const float steps = 0.04f * std::cos((p.y - 3.6f) * 2.35f); // once four pieces
    const float blade = plate(bladeOutline, 0.12f - 0.02f * max(4.6f - p.y, 0.0f), 0.46f + steps);
    const float tip = plate(tipOutline, -0.25f - 0.06f * (-6.9f - p.y), 0.24f);
    return Join(Join(handle, blade, 0.10f), tip, 0.25f);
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
        AppendPair(parts, RibBone(rib, i));
        if (rib.cartilage.points.empty())
            continue;
        const bool reachesBone = i < FirstRibWithoutBreastbone;
        const float narrow = reachesBone ? 0.80f : 0.45f, breadth = i == 0 ? 0.80f : 0.68f;
        const auto cartilage = [&](float t) { return vec2(breadth, 0.40f) * mix(1.0f, narrow, t); };
        AppendPair(parts, SweepRib(rib.cartilage, {cartilage, {}, 60, 18, 2.2f}, i, Tissue::Cartilage));
    }
    return parts;
}

Part MakeBreastbone(float cell) {
    const vec3 top(0, 142.8f, 5.3f), bottom(0, 126.5f, 10.6f), side(1, 0, 0);
    const vec3 up = normalize(top - bottom), front = normalize(cross(side, up));
    const mat4 place(vec4(side, 0), vec4(up, 0), vec4(front, 0), vec4(mix(bottom, top, 0.47f), 1));
    const mat4 toBone = glm::inverse(place);
    std::vector<std::pair<vec3, vec3>> cartilages; // their last pieces
    for (int i = 0; i < FirstRibWithoutBreastbone; ++i) {
        const Curve course = CourseOfRib(i).cartilage;
        cartilages.emplace_back(vec3(toBone * vec4(vec3(course.At(1)), 1)),
                                vec3(toBone * vec4(vec3(course.At(0.8f)), 1)));
    }
    const vec3 collarbone(toBone * vec4(2.35f, 143.0f, 5.85f, 1));
    const auto notched = [&](vec3 p) {
        const vec3 left = OnLeft(p);
        float bone = Carve(Breastbone(p), Ellipsoid(left - collarbone, {1.0f, 0.95f, 1.2f}), 0.15f);
        for (const auto& [end, before] : cartilages)
            bone = Carve(bone, Rod(left, end, before, 0.47f), 0.1f);
        return bone;
    };
    Mesh mesh = Polygonise(notched, {{-3.6f, -10.0f, -1.6f}, {3.6f, 9.6f, 1.2f}}, min(cell, 0.16f), 2.0f);
    mesh.Polish(1);
    return {mesh.Transformed(place), Tissue::Bone, "01330010"};
}

} // namespace Drawing
