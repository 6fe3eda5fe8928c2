#include "authoring/drawing/body/Forearm.h"

#include "authoring/drawing/body/Hand.h"
#include "authoring/drawing/shapes/Column.h"
#include "authoring/drawing/shapes/Curve.h"

namespace Drawing {

namespace {

/// Where ulna and radius turn around each other.
constexpr vec3 UlnaHead(1.62f, -3.75f, -0.05f), RadiusHead(-1.75f, -26.75f, 0.15f);

constexpr Level RadiusShaft[] = {
    {-27.0f, 0.70f, 0.70f, {-1.75f, 0.15f}}, {-25.6f, 0.66f, 0.66f, {-1.74f, 0.14f}},
    {-23.8f, 0.76f, 0.74f, {-1.62f, 0.20f}}, {-21.0f, 0.74f, 0.64f, {-1.74f, 0.12f}},
    {-16.0f, 0.80f, 0.62f, {-1.80f, 0.00f}}, {-11.0f, 0.80f, 0.62f, {-1.52f, 0.00f}},
    {-8.0f, 0.92f, 0.68f, {-1.18f, 0.02f}},  {-6.0f, 1.12f, 0.78f, {-0.88f, 0.03f}},
    {-4.4f, 1.42f, 0.96f, {-0.62f, 0.00f}},  {-3.2f, 1.60f, 1.08f, {-0.55f, 0.00f}},
    {-1.6f, 1.56f, 1.00f, {-0.60f, 0.02f}}};

constexpr Level UlnaShaft[] = {
    {-28.5f, 0.72f, 0.62f, {1.00f, -1.50f}}, {-26.6f, 0.82f, 0.98f, {1.00f, -1.28f}},
    {-24.6f, 0.76f, 1.10f, {1.08f, -0.85f}}, {-22.0f, 0.70f, 0.92f, {1.30f, -0.78f}},
    {-18.0f, 0.68f, 0.76f, {1.66f, -0.64f}}, {-13.0f, 0.60f, 0.66f, {1.84f, -0.38f}},
    {-8.0f, 0.53f, 0.56f, {1.70f, -0.12f}},  {-5.6f, 0.56f, 0.58f, {1.62f, -0.05f}},
    {-3.4f, 0.66f, 0.66f, {1.62f, -0.05f}}};

constexpr Landmark StyloidOfRadius{
    "Styloid process of radius", {-1.72f, -3.5f, 0.1f}, {-1.95f, -2.15f, 0.15f}, 0.75f},
    DorsalTubercle{
        "Dorsal tubercle of radius", {-0.60f, -4.4f, -0.82f}, {-0.45f, -3.1f, -1.02f}, 0.30f, {0, 0, -1}},
    UlnarNotch{"Ulnar notch", UlnaHead - vec3(0, 0.9f, 0), UlnaHead + vec3(0, 2, 0), 1.0f};
constexpr vec3 TuberosityOfRadius(-1.22f, -24.1f, 0.50f);

float Radius(vec3 p) {
    static const Column shaft(RadiusShaft);
    static const Curve edge{{{-0.20f, -6.0f, 0.00f, 0.20f}, // towards the ulna
                             {-0.66f, -9.0f, 0.00f, 0.13f},
                             {-0.86f, -13.0f, 0.00f, 0.10f},
                             {-1.02f, -17.0f, 0.02f, 0.10f},
                             {-1.10f, -20.5f, 0.15f, 0.12f},
                             {-1.40f, -23.0f, 0.30f, 0.20f}}};
    const float wrist = p.y + 2.72f + 0.26f * (p.x + 0.55f);
    float bone = Overlap(shaft.Distance(p), max(wrist, -27.0f - p.y), 0.25f);
    bone = Join(bone, Around(p, edge, 12), 0.45f);
    bone = Join(bone, Rod(p, StyloidOfRadius.from, StyloidOfRadius.to, 0.50f, 0.28f), 0.5f);
    // Between the tendons of the back.
    bone = Join(bone, Rod(p, DorsalTubercle.from, DorsalTubercle.to, 0.14f, 0.18f), 0.35f);
    bone = Carve(bone, Rod(p, UlnarNotch.from, UlnarNotch.to, 0.88f), 0.15f);
    // The tuberosity for the biceps, and the round head.
    bone = Join(bone, Ellipsoid(p - TuberosityOfRadius, {0.46f, 1.15f, 0.50f}), 0.6f);
    const vec3 head = p - RadiusHead;
    bone =
        Join(bone, Rod(p, RadiusHead + vec3(0, 0.4f, 0), RadiusHead + vec3(0, 1.7f, 0), 0.95f, 0.62f), 0.5f);
    bone = Join(bone, Plate(length(vec2(head.x, head.z)) - 1.10f, std::abs(head.y) - 0.50f, 0.28f), 0.4f);
    return Carve(bone, Capitulum(p) - 0.03f, 0.15f);
}

constexpr Landmark StyloidOfUlna{
    "Styloid process of ulna", {2.10f, -3.9f, -0.40f}, {2.18f, -2.80f, -0.42f}, 0.45f},
    RadialNotch{"Radial notch", RadiusHead - vec3(0, 0.6f, 0), RadiusHead + vec3(0, 0.6f, 0), 1.75f};
// From the elbow's middle.
constexpr vec3 CoronoidTip(0.95f, 0.8f, 1.45f), TuberosityOfUlna(0.95f, 3.3f, 0.20f);

float Ulna(vec3 p) {
    static const Column shaft(UlnaShaft);
    static const Curve edge{{{1.50f, -6.5f, -0.05f, 0.14f}, // towards the radius
                             {1.26f, -9.5f, -0.12f, 0.12f},
                             {1.20f, -13.0f, -0.25f, 0.10f},
                             {0.98f, -17.0f, -0.35f, 0.12f},
                             {0.55f, -21.0f, -0.35f, 0.15f},
                             {0.25f, -24.0f, -0.15f, 0.24f},
                             {0.30f, -25.8f, 0.10f, 0.35f}}};
    float bone = Overlap(shaft.Distance(p), max(p.y + 3.3f, -28.2f - p.y), 0.3f);
    bone = Join(bone, Around(p, edge, 14), 0.5f);
    const vec3 end = p - UlnaHead;
    bone = Join(bone, Plate(length(vec2(end.x, end.z)) - 0.83f, std::abs(end.y) - 0.52f, 0.35f), 0.6f);
    bone = Join(bone, Rod(p, {2.10f, -3.9f, -0.40f}, {2.18f, -2.80f, -0.42f}, 0.32f, 0.18f), 0.35f);
    bone = Join(bone, HookOfElbow(p), 0.5f);
    const vec3 tuberosity = ElbowInHand + TuberosityOfUlna, along(0, 0.8f, -0.12f); // for the brachialis
    bone = Join(bone, Rod(p, tuberosity - along, tuberosity + along, 0.30f, 0.16f), 0.6f);
    // It reaches out to the head of the radius, which turns in its notch.
    const float buttress = Ellipsoid(p - vec3(0.15f, -26.75f, 0.1f), {1.3f, 0.72f, 1.1f});
    bone = Join(bone, buttress, 0.7f);
    const float besideRadius = Rod(p, RadialNotch.from, RadialNotch.to, 1.14f);
    return Carve(Carve(bone, besideRadius, 0.15f), Trochlea(p) - 0.03f, 0.15f);
}

std::vector<Landmark> LandmarksOfRadius() {
    const vec3 up(0, 1, 0), tuberosity(0, 0.7f, 0);
    return {{"Head of radius", RadiusHead - 0.2f * up, RadiusHead, 1.35f},
            {"Neck of radius", RadiusHead + 1.1f * up, RadiusHead + 1.4f * up, 1.0f},
            {"Radial tuberosity",
             TuberosityOfRadius - tuberosity,
             TuberosityOfRadius + tuberosity,
             0.6f,
             {0.6f, 0, 0.8f}},
            UlnarNotch,
            DorsalTubercle,
            StyloidOfRadius};
}

std::vector<Landmark> LandmarksOfUlna() {
    const vec3 across(0.9f, 0, 0), along(0, 0.9f, 0), coronoid = ElbowInHand + CoronoidTip,
                                                      tuberosity = ElbowInHand + TuberosityOfUlna;
    const vec3 olecranon = ElbowInHand + vec3(1, -2.1f, -1);
    return {{"Olecranon", olecranon, olecranon - vec3(0, 0, 1), 1.4f},
            {"Trochlear notch", TrochleaMiddle - across, TrochleaMiddle + across, 1.25f},
            {"Coronoid process of ulna", coronoid - across, coronoid + across, 0.9f},
            {"Ulnar tuberosity", tuberosity - along, tuberosity + along, 0.5f, {0, 0, 1}},
            {"Brachialis (insertion)", tuberosity - along, tuberosity + along, 0.5f, {0, 0, 1}},
            {"Head of ulna", UlnaHead, UlnaHead, 1.0f},
            RadialNotch,
            StyloidOfUlna};
}

} // namespace

float Trochlea(vec3 p) {
    const vec3 q = p - TrochleaMiddle;
    const float beyondLip = max(std::abs(q.x) - 0.9f, 0.0f);
    const float groove = // its inner lip reaches further
        0.86f + 0.36f * q.x * q.x + 0.20f * q.x - 3.0f * beyondLip * beyondLip;
    const float away = length(vec2(q.y, q.z)), end = 1.50f - 0.16f * away * away;
    return 0.8f * Plate(away - groove, std::abs(q.x) - end, 0.40f);
}

float HookOfElbow(vec3 p) {
    static const std::vector<vec2> fromAside = Rounded({{1.45f, 0.50f}, // the coronoid process
                                                        {1.15f, 0.45f},
                                                        {0.40f, 0.60f},
                                                        {-0.50f, 0.0f},
                                                        {-0.50f, -0.9f},
                                                        {-0.20f, -1.50f}, // the olecranon's beak
                                                        {-0.60f, -2.25f},
                                                        {-1.50f, -2.55f},
                                                        {-2.30f, -2.35f},
                                                        {-2.55f, -1.50f},
                                                        {-2.45f, 0.50f},
                                                        {-2.15f, 2.40f},
                                                        {-1.45f, 4.80f},
                                                        {-0.45f, 4.80f},
                                                        {0.35f, 3.40f},
                                                        {0.85f, 2.20f},
                                                        {1.25f, 1.20f},
                                                        {1.45f, 0.50f}});
    const vec3 q = p - ElbowInHand - vec3(0.95f, 0, 0);
    const float ahead = smoothstep(-1.0f, 0.6f, q.z), aside = q.x * q.x;
    const float down = smoothstep(0.5f, 4.6f, q.y);
    const float behind = 0.94f + 0.24f * smoothstep(-0.2f, -1.6f, q.y) - // flat, and narrower downwards
                         mix(0.35f, 0.75f, smoothstep(-1.2f, -2.3f, q.z)) * down,
                before = 1.20f - 0.65f * smoothstep(-0.4f, 4.6f, q.y);
    // The coronoid process rises to a point in its middle.
    const vec2 place(q.z + 0.25f * ahead * aside, q.y - 0.90f * ahead * aside);
    return 0.85f * Plate(Polygon(place, fromAside), std::abs(q.x) - mix(behind, before, ahead),
                         mix(0.7f, 0.45f, ahead));
}

float Capitulum(vec3 p) { return Ball(p - CapitulumMiddle, 1.08f); }

std::vector<LooseBone> BonesOfForearm(float cell) {
    return {{"01620040", Radius, {{-3.6f, -28.0f, -2.2f}, {1.6f, -1.6f, 2.0f}}, 5, cell, LandmarksOfRadius()},
            {"01620050", Ulna, {{-1.2f, -31.4f, -3.6f}, {3.2f, -2.2f, 2.4f}}, 5, cell, LandmarksOfUlna()}};
}

} // namespace Drawing
