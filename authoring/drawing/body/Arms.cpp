#include "authoring/drawing/body/Arms.h"

#include "authoring/drawing/body/Forearm.h"
#include "authoring/drawing/body/Hand.h"
#include "authoring/drawing/shapes/Column.h"
#include "authoring/drawing/shapes/Sheet.h"
#include "authoring/drawing/shapes/Strand.h"

#include <glm/gtc/matrix_transform.hpp>

namespace Drawing {

namespace {

constexpr vec3 UpperArmHead(18.4f, 141.5f, -2.0f), Elbow(23.0f, 111.5f, -3.0f);

const Curve CollarboneCourse{{{2.05f, 142.95f, 5.4f, 0.6f},
                              {4.3f, 143.3f, 6.25f, 0.6f},
                              {7.0f, 143.9f, 6.1f, 0.6f},
                              {9.6f, 144.5f, 4.6f, 0.6f},
                              {12.4f, 145.0f, 2.2f, 0.6f},
                              {15.0f, 145.4f, -0.2f, 0.6f},
                              {16.8f, 145.35f, -1.2f, 0.6f}}};

// How far along it, from the breastbone to the shoulder.
constexpr float Tubercle = 0.80f, Groove = 0.52f;

Mesh Collarbone() {
    const auto size = [&](float t) {
        const float outer = smoothstep(0.55f, 0.95f, t), inner = smoothstep(0.30f, 0.0f, t);
        return vec2(0.58f + 0.45f * outer + 0.34f * inner, 0.57f - 0.13f * outer + 0.42f * inner * inner);
    };
    const auto relief = [](float t, float angle) {
        const float below = Hill(angle, 0.5f * Pi, 0.6f);
        // The tubercle from which the shoulder blade hangs, the groove of the muscle below, and the pit of
        // the ligament to the first rib.
        const float ofBelow =
            0.6f * Hill(t, Tubercle, 0.05f) - 0.24f * Hill(t, Groove, 0.13f) - 0.14f * Hill(t, 0.12f, 0.04f);
        // Its inner end has three corners.
        const float corners = 0.12f * std::cos(3 * (angle - 0.5f * Pi)) * smoothstep(0.22f, 0.0f, t);
        return ofBelow * below + corners;
    };
    return Sweep(CollarboneCourse, {size, [](float) { return vec3(0, 0, 1); }, 110, 24, 2.3f, relief, 0.55f});
}

/// The shoulder blade follows the curve of the chest's back.
float BackOfChest(vec2 at) {
    const vec2 q = at - vec2(11.0f, 135.0f);
    const float outwards = max(q.x + 4.5f, 0.0f);
    const float overRibs = 0.2f * smoothstep(135.0f, 130.5f, at.y); // there the ribs stand out most
    return -11.25f + 0.070f * outwards * outwards + (q.y > 0 ? 0.027f : 0.005f) * q.y * q.y - overRibs;
}

vec3 OnChest(float x, float y, float behind = 0) { return {x, y, BackOfChest({x, y}) - behind}; }

/// How far beside a straight line; beyond its ends it ends softly.
float Beside(vec2 p, vec2 from, vec2 to) {
    const vec2 way = p - from, axis = to - from;
    return length(way - axis * Saturate(dot(way, axis) / dot(axis, axis)));
}

constexpr vec2 UpperAngle(7.3f, 143.8f), BladeNotch(12.6f, 142.2f),
    LowerAngle(9.8f, 129.5f); // on its outline, behind the lower edge of the seventh rib
/// Between both angles, from below.
constexpr vec2 InnerEdge[] = {{8.9f, 129.95f}, {7.7f, 132.0f}, {6.7f, 134.7f}, {6.1f, 137.6f},
                              {5.95f, 139.9f}, {6.3f, 141.9f}, {6.8f, 143.2f}};

/// So thin that light shines through it, within a firm frame. Its middle draws back from the ribs. It may be
/// so much thicker forwards, or backwards where that is negative.
float Blade(vec3 p, float thicker) {
    static const std::vector<vec2> outline = [] {
        std::vector<vec2> corners{UpperAngle,      {8.1f, 143.75f},  {9.8f, 143.5f},   {11.4f, 143.0f},
                                  BladeNotch,      {13.6f, 142.9f},  {15.2f, 142.8f},  {16.3f, 141.6f},
                                  {15.8f, 139.8f}, {14.2f, 137.65f}, {12.8f, 135.75f}, {11.9f, 133.75f},
                                  {11.4f, 132.1f}, {10.7f, 130.3f},  LowerAngle};
        corners.insert(corners.end(), std::begin(InnerEdge), std::end(InnerEdge));
        corners.push_back(UpperAngle);
        return Rounded(corners);
    }();
    const vec2 at(p);
    const float edge = Polygon(at, outline), inside = max(-edge, 0.0f);
    const float outerBorder = Hill(Beside(at, {15.4f, 139.6f}, {10.2f, 130.5f}), 0, 0.75f) *
                              mix(0.4f, 1.0f, smoothstep(130.0f, 135.5f, at.y));
    const float neck = Hill(Beside(at, {15.0f, 141.2f}, {16.0f, 141.4f}), 0, 1.2f);
    const float lowest = Hill(length(at - vec2(9.8f, 130.4f)), 0, 1.3f);
    const float rim = Hill(inside, 0, 0.45f);
    // Lines in the hollow, from which the muscle before it springs.
    const float lines =
        smoothstep(11.8f, 9.0f, at.x) * (Hill(Beside(at, {6.7f, 137.2f}, {11.8f, 138.7f}), 0, 0.35f) +
                                         Hill(Beside(at, {7.4f, 134.4f}, {11.8f, 137.0f}), 0, 0.35f) +
                                         Hill(Beside(at, {8.3f, 132.1f}, {11.4f, 134.7f}), 0, 0.35f));
    const float halfThickness =
        0.14f + 0.11f * rim + 0.40f * outerBorder + 0.45f * neck + 0.08f * lowest + 0.05f * lines;
    // It bulges backwards below its spine, beside a groove along the outer border.
    const float hollow = 0.50f * Hill(at.x, 9.4f, 2.4f) * Hill(at.y, 136.8f, 3.9f) -
                         0.22f * Hill(Beside(at, {13.2f, 137.6f}, {10.2f, 132.4f}), 0, 0.7f);
    const float middle = BackOfChest(at) - hollow + 0.22f * outerBorder + 0.06f * lines;
    const float slope = 0.14f * max(at.x - 6.5f, 0.0f); // distances are measured straight forwards
    const float faces =
        (std::abs(p.z - middle - thicker / 2) - std::abs(thicker) / 2) / std::sqrt(1 + slope * slope) -
        halfThickness;
    return Plate(edge, faces, 0.85f * halfThickness);
}

const std::vector<Section> Crest{{OnChest(6.7f, 139.8f, 0.15f), {0, 0, -1}, 0.85f, 0.20f},
                                 {OnChest(8.4f, 140.6f, 0.85f), {0, 0.1f, -1}, 0.66f, 0.28f},
                                 {OnChest(11.2f, 141.7f, 1.95f), {0, 0.2f, -1}, 0.60f, 0.32f},
                                 {OnChest(14.0f, 143.0f, 2.55f), {0.1f, 0.35f, -0.95f}, 0.58f, 0.36f},
                                 {{16.6f, 143.85f, -6.4f}, {0.25f, 0.62f, -0.75f}, 0.86f, 0.44f},
                                 {{18.5f, 144.25f, -5.1f}, {0.40f, 0.80f, -0.48f}, 1.35f, 0.50f},
                                 {{19.0f, 144.65f, -3.3f}, {0.38f, 0.92f, -0.15f}, 1.55f, 0.48f},
                                 {{18.7f, 144.85f, -1.7f}, {0.30f, 0.95f, 0.1f}, 1.40f, 0.45f},
                                 {{18.1f, 144.9f, -0.5f}, {0.2f, 0.97f, 0.15f}, 1.00f, 0.38f}};

/// The spine on the blade's back, which ends as the roof over the joint.
float BladeSpine(vec3 p) {
    // The free edge is thicker than the plate that carries it.
    static const Strand crest(Crest);
    const auto row = [](float behind, float lift, float thickness) {
        Curve line; // from the inner edge to the notch beside the joint
        for (const vec3& at : {vec3(7.2f, 140.0f, 0.25f), vec3(8.6f, 140.6f, 0.75f),
                               vec3(11.2f, 141.7f, 1.85f), vec3(13.9f, 142.9f, 2.35f)})
            line.points.push_back(vec4(
                OnChest(at.x - 0.5f * (1 - behind), at.y - lift, mix(0.3f, at.z - 0.1f, behind)), thickness));
        return line;
    };
    static const Sheet web({row(0, 0.45f, 0.2f), row(0.5f, 0.15f, 0.16f), row(1, 0, 0.2f)}, 8, 14);
    return Join(crest.NearestTo(p).distance, web.Distance(p), 0.45f);
}

constexpr float SocketToBall = 1.66f; // from its edge to the ball's middle
const vec3 OutOfShoulder = normalize(vec3(0.74f, 0.10f, 0.66f));

/// The socket of the arm on its neck: a pear, hollowed by the ball that moves in it.
float Socket(vec3 p) {
    static const vec3 forwards = normalize(cross(OutOfShoulder, vec3(0, 1, 0))),
                      upwards = cross(forwards, OutOfShoulder);
    const vec3 q = p - UpperArmHead;
    const float depth = -dot(q, OutOfShoulder) - SocketToBall, up = dot(q, upwards) + 0.1f,
                across = dot(q, forwards);
    const float narrowing = smoothstep(-0.1f, 2.4f, depth);
    const float width = mix(1.30f - 0.20f * clamp(up, -2.0f, 2.0f), 0.62f, narrowing),
                height = mix(1.90f, 1.45f, narrowing);
    const float sides = (length(vec2(across / width, up / height)) - 1) * min(width, height);
    return Plate(sides, max(-depth, depth - 2.2f), 0.12f);
}

/// It rises from the neck and bends forwards.
const std::vector<Section> Beak{{{14.9f, 141.5f, -4.9f}, {-0.5f, 0.1f, 0.8f}, 1.25f, 0.80f},
                                {{14.6f, 142.7f, -4.1f}, {-0.5f, 0.5f, 0.7f}, 1.10f, 0.76f},
                                {{14.6f, 143.15f, -2.9f}, {-0.2f, 0.9f, 0.35f}, 0.98f, 0.76f},
                                {{15.0f, 143.15f, -1.1f}, {0, 1, 0.15f}, 0.84f, 0.66f},
                                {{15.6f, 142.75f, 0.7f}, {0.2f, 0.9f, 0.35f}, 0.66f, 0.54f}};

float ShoulderBlade(vec3 p, float thicker = 0) {
    static const Strand beak(Beak);
    const float blade = Join(Blade(p, thicker), BladeSpine(p), 0.5f);
    const float whole = Join(Join(blade, Socket(p), 1.1f), beak.NearestTo(p).distance, 0.6f);
    return Carve(whole, Ball(p - UpperArmHead, 2.31f), 0.2f);
}

std::vector<Landmark> LandmarksOfShoulderBlade() {
    const vec3 socket = UpperArmHead - OutOfShoulder * SocketToBall;
    std::vector<Landmark> landmarks{{"Glenoid cavity", socket, socket, 1.95f, OutOfShoulder}};
    const vec3 up = normalize(vec3(0, 1, 0) - OutOfShoulder * OutOfShoulder.y),
               behind = OutOfShoulder * -0.4f;
    const vec3 below = socket - 2.0f * up + 1.8f * behind,
               above = socket + 2.0f * up + behind; // the socket's ends
    landmarks.push_back({"Infraglenoid tubercle", below, below, 0.6f});
    landmarks.push_back({"Supraglenoid tubercle", above, above, 0.6f});
    const auto addCorner = [&](std::string_view region, vec2 at, float reach) {
        landmarks.push_back({region, OnChest(at.x, at.y), OnChest(at.x, at.y), reach});
    };
    addCorner("Superior angle of scapula", UpperAngle, 1.1f);
    addCorner("Inferior angle of scapula", LowerAngle, 1.2f);
    addCorner("Scapular notch", BladeNotch, 0.8f);
    for (std::size_t i = 1; i + 1 < Beak.size(); ++i)
        landmarks.push_back({"Coracoid process", Beak[i].middle, Beak[i + 1].middle, 1.25f});
    const auto onCrest = [](std::size_t place) { return Crest[place].middle + 0.4f * Crest[place].outward; };
    for (std::size_t i = 0; i + 1 < Crest.size(); ++i)
        landmarks.push_back({i < 5 ? "Spine of scapula" : "Acromion", onCrest(i), onCrest(i + 1),
                             i < 5 ? 0.8f : Crest[i].halfWidth + 0.3f});
    return landmarks;
}

std::vector<Landmark> LandmarksOfCollarbone() {
    const auto below = [](float t) { return vec3(CollarboneCourse.At(t)) - vec3(0, 0.6f, 0); };
    constexpr vec3 Down(0, -1, 0);
    return {{"Conoid tubercle", below(Tubercle), below(Tubercle), 0.6f, Down},
            {"Subclavian groove", below(Groove - 0.09f), below(Groove + 0.09f), 0.38f, Down}};
}

constexpr Level UpperArmShaft[] = {
    {110.5f, 1.95f, 0.50f, {22.7f, -2.70f}},  {112.6f, 2.30f, 0.64f, {22.6f, -2.70f}},
    {114.6f, 1.95f, 0.80f, {22.45f, -2.95f}}, {117.2f, 1.38f, 0.94f, {22.1f, -2.75f}},
    {121.5f, 1.08f, 1.05f, {21.5f, -2.4f}},   {126.0f, 1.12f, 1.12f, {20.95f, -2.1f}},
    {130.5f, 1.14f, 1.16f, {20.4f, -1.95f}},  {135.0f, 1.26f, 1.28f, {19.85f, -1.9f}},
    {138.0f, 1.62f, 1.60f, {19.45f, -1.95f}}, {141.0f, 1.95f, 1.80f, {19.2f, -2.0f}}};

// From the head's middle.
constexpr vec3 GreaterTubercle(1.95f, -0.30f, 0.0f), LesserTubercle(0.75f, -1.35f, 1.72f);
constexpr Landmark Sulcus{
    "Intertubercular sulcus", {20.05f, 142.6f, 0.15f}, {20.15f, 136.5f, -0.35f}, 0.36f, {0.5f, 0, 1}};
constexpr vec3 InnerEpicondyle(19.85f, 112.85f, -3.25f), OuterEpicondyle(25.0f, 112.9f, -3.05f);
constexpr vec3 DeltoidTuberosity(21.15f, 128.6f, -1.75f), CoronoidFossa(22.2f, 113.3f, -1.8f);

/// The head with its two tubercles; the tendon of the biceps runs between them.
float UpperArmTop(vec3 p) {
    const vec3 q = p - UpperArmHead;
    const float greater = Ellipsoid(TurnZ(q - GreaterTubercle, -12), {1.05f, 2.05f, 1.66f});
    const float lesser = Ellipsoid(q - LesserTubercle, {0.66f, 1.15f, 0.58f});
    const float groove = Rod(p, Sulcus.from, Sulcus.to, 0.36f, 0.22f);
    const float neck = Ellipsoid(TurnZ(q - vec3(0.75f, -1.35f, 0.0f), -25), {1.95f, 2.2f, 2.12f});
    const float rest = Carve(Join(Join(greater, lesser, 0.5f), neck, 0.4f), groove, 0.3f);
    return Join(Ball(q, 2.25f), rest, 0.15f);
}

/// The condyle that the forearm turns around, the two epicondyles above it and the pits for the ulna.
float UpperArmEnd(vec3 p, float shaft) {
    static const mat4 toHand = glm::inverse(BelowElbow());
    const vec3 inHand(toHand * vec4(p, 1));
    const float inner = Rod(p, {21.0f, 114.2f, -3.0f}, InnerEpicondyle, 0.48f, 0.58f);
    const float outer = Rod(p, {24.4f, 114.2f, -2.9f}, OuterEpicondyle, 0.42f, 0.46f);
    const float condyle = Join(Trochlea(inHand), Capitulum(inHand), 0.3f);
    const float before = min(Ellipsoid(p - CoronoidFossa, {0.85f, 0.62f, 0.30f}),
                             Ellipsoid(p - vec3(24.1f, 113.2f, -2.1f), {0.55f, 0.45f, 0.28f}));
    const float above = Carve(Join(shaft, min(inner, outer), 0.7f), HookOfElbow(inHand) - 0.06f, 0.3f);
    return Carve(Join(above, condyle, 0.4f), before, 0.25f);
}

float UpperArm(vec3 p) {
    static const Column column(UpperArmShaft);
    const float shaft = Overlap(column.Distance(p), max(112.0f - p.y, p.y - 140.5f), 0.4f);
    const float tuberosity = Ellipsoid(TurnZ(p - DeltoidTuberosity, -9), {0.75f, 4.2f, 0.75f});
    const float bone = Join(shaft, tuberosity, 0.6f); // for the deltoid
    return p.y > 125 ? Join(bone, UpperArmTop(p), 0.9f) : UpperArmEnd(p, bone);
}

std::vector<Landmark> LandmarksOfUpperArm() {
    const vec3 greater = UpperArmHead + GreaterTubercle, lesser = UpperArmHead + LesserTubercle,
               head = UpperArmHead + vec3(-0.7f, 0.4f, -0.2f), along = TurnZ({0, 1.2f, 0}, 9),
               back(0, 0, -0.8f);
    const vec3 above = greater + vec3(-0.2f, 1.7f, 0.3f), higher = greater + vec3(0.1f, 1.2f, -1),
               lower = greater + vec3(0, 0.2f, -1.6f); // the greater tubercle's three facets
    const auto atElbow = [](vec3 inHand) { return vec3(BelowElbow() * vec4(inHand, 1)); };
    const vec3 across(0.9f, 0, 0), behind = atElbow(OlecranonTip), ball = atElbow(CapitulumMiddle);
    return {
        {"Trochlea of humerus", atElbow(TrochleaMiddle - across), atElbow(TrochleaMiddle + across), 1.35f},
        {"Capitulum of humerus", ball, ball, 1.2f},
        {"Olecranon fossa", behind, behind, 1.2f, {0, 0, -1}},
        {"Supraspinatus (insertion)", above, above, 0.45f, {0.2f, 1, 0}},
        {"Infraspinatus (insertion)", higher, higher, 0.45f, {0.3f, 0.7f, -0.7f}},
        {"Teres minor (insertion)", lower, lower, 0.42f, {0, 0.2f, -1}},
        {"Subscapularis (insertion)", lesser, lesser, 0.6f, {0, 0, 1}},
        {"Head of humerus", head, head, 2.3f},
        {"Greater tubercle", greater - back, greater + back, 1.75f},
        {"Lesser tubercle", lesser, lesser, 1.0f, {0, 0, 1}},
        {"Deltoid tuberosity", DeltoidTuberosity - along, DeltoidTuberosity + along, 0.75f, {1, 0, 0.3f}},
        {"Coronoid fossa", CoronoidFossa, CoronoidFossa, 0.62f, {0, 0, 1}},
        {"Medial epicondyle of humerus", InnerEpicondyle, InnerEpicondyle, 1.05f},
        {"Lateral epicondyle of humerus", OuterEpicondyle, OuterEpicondyle, 1.05f},
        Sulcus};
}

} // namespace

mat4 BelowElbow() {
    const vec3 hinge = Elbow + vec3(0, 0, 0.5f), down = normalize(vec3(0.165f, -0.965f, 0.2f));
    const vec3 front = normalize(vec3(0, 0, 1) - down * down.z);
    const mat4 turn(vec4(cross(down, front), 0), vec4(down, 0), vec4(front, 0), vec4(0, 0, 0, 1));
    return glm::translate(mat4(1), hinge) * turn * glm::translate(mat4(1), -ElbowInHand);
}

vec3 OnInnerEdgeOfBlade(float height) {
    const vec2* above = std::begin(InnerEdge) + 1;
    while (above + 1 != std::end(InnerEdge) && above->y < height)
        ++above;
    const vec2 below = above[-1];
    const vec2 at = mix(below, *above, (height - below.y) / (above->y - below.y));
    return OnChest(at.x, at.y);
}

namespace {

Sampled SampleShoulder(float thicker) {
    const auto nearest = [=](vec3 p) {
        return min(min(ShoulderBlade(p, thicker), UpperArm(p)), Around(p, CollarboneCourse, 12));
    };
    return {nearest, {{1, 124, -14.5f}, {24, 148, 8}}, 0.3f};
}

} // namespace

const Sampled& BonesOfShoulder() {
    static const Sampled bones = SampleShoulder(0);
    return bones;
}

const Sampled& BonesOfShoulder(FaceOfBlade face) {
    constexpr float Thicker = 0.9f;
    static const Sampled fromFront = SampleShoulder(-Thicker), fromBack = SampleShoulder(Thicker);
    return face == FaceOfBlade::Front ? fromFront : fromBack;
}

const Sampled& BonesOfElbow() {
    static const Sampled bones = [] {
        const mat4 toHand = glm::inverse(BelowElbow());
        const std::vector<LooseBone> forearm = BonesOfForearm(1);
        const auto nearest = [&](vec3 p) {
            const vec3 inHand(toHand * vec4(p, 1));
            float distance = UpperArm(p);
            for (const LooseBone& bone : forearm)
                distance = min(distance, bone.shape(inHand));
            return distance;
        };
        return Sampled(nearest, {{19, 83, -7}, {31, 126, 8}}, 0.25f);
    }();
    return bones;
}

Parts MakeArms(float cell) {
    Mesh blade = Polygonise([](vec3 p) { return ShoulderBlade(p); },
                            {{4.5f, 125.2f, -13.8f}, {20.5f, 147.5f, 2.5f}}, min(cell, 0.14f), 2.2f);
    Mesh upperArm = Polygonise(UpperArm, {{15.5f, 108.5f, -6.5f}, {28, 145, 2.5f}}, min(cell, 0.16f));
    blade.Polish(3);
    upperArm.Polish(2);
    Parts parts;
    AppendPair(parts, {.mesh = Collarbone(), .id = "01620010", .landmarks = LandmarksOfCollarbone()});
    AppendPair(parts, {.mesh = blade, .id = "01620020", .landmarks = LandmarksOfShoulderBlade()});
    AppendPair(parts, {.mesh = upperArm, .id = "01620030", .landmarks = LandmarksOfUpperArm()});
    for (const Part& bone : MakeHand(cell))
        AppendPair(parts, Transformed(bone, BelowElbow()));
    return parts;
}

} // namespace Drawing
