#include "authoring/drawing/body/Femur.h"

#include "authoring/drawing/body/Pelvis.h"
#include "authoring/drawing/shapes/Curve.h"

namespace Drawing {

namespace {

constexpr vec3 PitOfHead(-2.45f, 0.1f, -0.8f); // from the head's middle, for the ligament that holds it

constexpr vec3 NeckEnd(12.7f, 87.3f, -0.5f), GreaterTrochanter(14.0f, 88.2f, -1.1f);
constexpr vec3 LesserTrochanter(11.25f, 83.9f, -1.9f);
constexpr vec3 LineAbove(13.9f, 88.8f, 0.75f), LineBelow(11.4f, 84.6f, 0.65f);
constexpr Landmark Crest{
    "Intertrochanteric crest", {13.5f, 89.3f, -2.7f}, {11.8f, 84.9f, -2.0f}, 0.42f, {-0.3f, 0, -0.9f}};

/// Head and neck, both trochanters with the line before and the crest behind.
float Top(vec3 p) {
    const float head = Carve(Ball(p - HipJoint, 2.4f), Ball(p - HipJoint - PitOfHead, 0.45f), 0.3f);
    const float neck = Rod(p, HipJoint, NeckEnd, 1.42f, 1.95f);
    const float greater = Ellipsoid(TurnZ(p - GreaterTrochanter, 8), {1.45f, 2.75f, 2.05f});
    const float tip = Rod(p, {14.0f, 88.8f, -1.8f}, {13.5f, 90.1f, -2.3f}, 1.15f, 0.85f);
    const float lesser = Rod(p, {12.2f, 84.3f, -1.0f}, LesserTrochanter, 1.15f, 0.72f);
    const float crest = Rod(p, Crest.from, Crest.to, 0.50f, 0.45f);
    const float line = Rod(p, LineAbove, LineBelow, 0.42f, 0.30f);
    float bone = Join(Join(head, neck, 0.5f), Join(greater, tip, 0.6f), 0.8f);
    bone = Join(Join(bone, lesser, 1.1f), min(crest, line), 0.5f);
    return Carve(bone, Ellipsoid(p - vec3(12.7f, 89.1f, -2.3f), {0.55f, 0.9f, 0.7f}), 0.5f);
}

/// A wheel that rolls on the tibia, `turn` degrees out of the straight.
float Condyle(vec3 fromMiddle, float turn) {
    const vec3 q = TurnY(fromMiddle, turn);
    const float round = length(vec2(q.y / 2.55f, q.z / 3.15f));
    return Plate((round - 1) * 2.55f, std::abs(q.x) - 1.62f + 0.30f * round * round, 1.0f);
}

constexpr vec3 InnerCondyle(7.05f, 49.25f, -1.35f), OuterCondyle(11.1f, 49.35f, -1.2f);
constexpr vec3 InnerEpicondyle(5.85f, 50.7f, -1.2f), OuterEpicondyle(12.3f, 50.5f, -1.3f);
constexpr vec3 NotchBehind(9.05f, 47.0f, -4.8f), NotchInFront(9.1f, 47.4f, -0.1f);

float Bottom(vec3 p) {
    const float inner = Condyle(p - InnerCondyle, -7), outer = Condyle(p - OuterCondyle, 5);
    const float between = Ellipsoid(p - vec3(9.2f, 50.7f, 0.6f), {3.3f, 2.3f, 1.95f});
    float bone = Join(Join(inner, outer, 0.4f), between, 0.8f);
    const float knobs = min(Ellipsoid(p - InnerEpicondyle, {0.75f, 1.1f, 1.1f}),
                            Ellipsoid(p - OuterEpicondyle, {0.65f, 1.0f, 1.0f}));
    bone = Join(bone, knobs, 1.0f);
    const vec3 high(1, 0.55f, 1); // the notch, in which the cruciate ligaments cross
    const float notch = Rod(p * high, NotchBehind * high, NotchInFront * high, 1.12f, 0.95f);
    static const Wire track(
        Curve{{{9.3f, 53.2f, 4.1f, 1.2f}, {9.25f, 50.6f, 3.75f, 1.2f}, {9.15f, 47.6f, 2.9f, 1.2f}}}, 6);
    bone = Carve(Carve(bone, notch, 0.5f), track.Distance(p), 0.8f);
    return bone - 0.10f * CartilageOfFemur(p);
}

// The rough line behind begins at the trochanters and parts above the knee.
const Curve FromGreater{{{13.6f, 84.6f, -1.6f, 0.38f},
                         {12.9f, 79.5f, -0.95f, 0.36f},
                         {12.1f, 73.0f, -0.50f, 0.34f},
                         {11.3f, 66.0f, -0.10f, 0.32f},
                         {11.0f, 60.0f, -0.25f, 0.32f},
                         {10.9f, 54.0f, -1.1f, 0.36f}}};
const Curve FromLesser{{{11.8f, 83.0f, -1.6f, 0.32f},
                        {12.4f, 79.0f, -0.95f, 0.32f},
                        {11.9f, 73.0f, -0.50f, 0.34f},
                        {11.1f, 66.0f, -0.10f, 0.32f},
                        {9.7f, 60.0f, -0.25f, 0.32f},
                        {8.0f, 54.0f, -1.1f, 0.36f}}};

} // namespace

float CartilageOfFemur(vec3 p) {
    if (p.y > 70) { // its head, but for the pit and what looks to the neck
        const vec3 q = p - HipJoint;
        const float edge = max(length(q) - 2.7f, dot(q, OutOfSocket) - 0.75f);
        return smoothstep(0.08f, -0.08f, max(edge, 0.5f - length(q - PitOfHead)));
    }
    const auto wheel = [&](vec3 middle, float turn) {
        const vec3 q = TurnY(p - middle, turn);
        return max(std::abs(q.x) - 1.32f, q.y + 0.55f * q.z - 0.9f);
    };
    const float track = max(Ellipsoid(p - vec3(9.3f, 49.6f, 2.6f), {2.75f, 3.1f, 2.6f}), 0.4f - p.z);
    const float edge = min(min(wheel(InnerCondyle, -7), wheel(OuterCondyle, 5)), track);
    return smoothstep(0.08f, -0.08f, edge);
}

std::vector<Landmark> LandmarksOfFemur() {
    const vec3 pit = HipJoint + PitOfHead, ahead(0, 0, 1.6f), up(0, 1, 0), aside(0.6f, 0, 0);
    std::vector<Landmark> landmarks = {
        {"Head of femur", HipJoint, HipJoint, 2.6f},
        {"Fovea for ligament of head", pit, pit, 0.6f},
        {"Greater trochanter", GreaterTrochanter + 0.2f * up, GreaterTrochanter + up, 2.2f},
        {"Lesser trochanter", LesserTrochanter, LesserTrochanter, 1.05f},
        Crest,
        {"Medial condyle of femur", InnerCondyle - aside - ahead, InnerCondyle - aside + ahead, 3.0f},
        {"Lateral condyle of femur", OuterCondyle + aside - ahead, OuterCondyle + aside + ahead, 3.0f},
        {"Medial epicondyle of femur", InnerEpicondyle, InnerEpicondyle, 1.0f, {-1, 0, 0}},
        {"Lateral epicondyle of femur", OuterEpicondyle, OuterEpicondyle, 1.0f, {1, 0, 0}},
        {"Intercondylar fossa", NotchBehind + up, NotchInFront + up, 1.9f}};
    Append(landmarks, Along(FromGreater, 1, 4, "Linea aspera", 0.5f, {-0.1f, 0, -1}));
    for (int i = 0; i < 3; ++i) // it bends over the neck's root
        landmarks.push_back({"Intertrochanteric line",
                             mix(LineAbove, LineBelow, float(i) / 3),
                             mix(LineAbove, LineBelow, float(i + 1) / 3),
                             0.40f,
                             {0, 0.2f, 1}});
    return landmarks;
}

float Femur(vec3 p) {
    static const Wire shaft(Curve{{{12.9f, 87.0f, -0.6f, 1.80f},
                                   {12.9f, 82.5f, 0.0f, 1.55f},
                                   {12.3f, 75.0f, 0.8f, 1.36f},
                                   {11.3f, 66.0f, 1.2f, 1.34f},
                                   {10.2f, 58.0f, 0.8f, 1.52f},
                                   {9.4f, 53.0f, 0.1f, 2.05f}}},
                            16);
    static const Wire fromGreater(FromGreater, 10), fromLesser(FromLesser, 10);
    float bone = shaft.Distance(p);
    bone = Join(bone, min(fromGreater.Distance(p), fromLesser.Distance(p)), 0.45f);
    if (p.y > 78)
        bone = Join(bone, Top(p), 0.9f);
    return p.y < 60 ? Join(bone, Bottom(p), 1.6f) : bone;
}

} // namespace Drawing
