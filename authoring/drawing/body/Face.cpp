#include "authoring/drawing/body/Face.h"

#include "authoring/drawing/body/Relief.h"
#include "authoring/drawing/body/Skull.h"

namespace Drawing {

namespace {

// The big planes: how far the skin lies from an upright axis in the head, every 15 degrees from the front to
// behind the ear, at heights that are 1.5 cm apart. The surface runs smoothly between these values.
constexpr float AxisAt = 1.5f, Highest = 3.5f, Spacing = 1.5f;
constexpr int Heights = 13, Angles = 8;
constexpr float Planes[Heights][Angles] = {
    {7.55f, 7.55f, 7.50f, 7.30f, 7.20f, 7.20f, 7.35f, 7.90f}, // forehead
    {7.90f, 7.90f, 7.80f, 7.55f, 7.30f, 7.30f, 7.75f, 8.20f},
    {7.95f, 7.98f, 7.88f, 7.50f, 7.18f, 7.22f, 7.70f, 8.30f},
    {7.95f, 8.10f, 8.18f, 7.75f, 6.98f, 7.00f, 7.50f, 8.20f}, // brow
    {7.60f, 7.75f, 7.95f, 7.95f, 6.92f, 6.85f, 7.20f, 7.70f}, // root of the nose
    {7.00f, 7.30f, 7.20f, 7.75f, 7.08f, 6.95f, 7.08f, 7.20f}, // eye
    {7.30f, 7.70f, 7.90f, 7.92f, 7.42f, 7.35f, 7.12f, 7.00f}, // cheekbone
    {7.70f, 8.00f, 8.05f, 7.85f, 7.10f, 6.88f, 6.65f, 6.40f},
    {8.66f, 8.48f, 7.95f, 7.40f, 6.50f, 6.50f, 6.30f, 5.90f}, // upper lip
    {8.40f, 8.30f, 7.60f, 6.90f, 6.00f, 6.10f, 6.00f, 5.60f}, // lower lip
    {7.80f, 7.75f, 7.05f, 6.25f, 5.70f, 5.80f, 5.70f, 5.25f},
    {8.45f, 8.05f, 6.95f, 5.95f, 5.45f, 5.40f, 5.20f, 4.90f}, // chin
    {8.35f, 7.85f, 6.65f, 5.55f, 5.10f, 5.00f, 4.85f, 4.60f}};

/// The weights of four neighbours.
vec4 Weights(float t) {
    const float u = 1 - t;
    return vec4(u * u * u, 3 * t * t * t - 6 * t * t + 4, 3 * u * u * u - 6 * u * u + 4, t * t * t) / 6.0f;
}

float BigPlanes(vec3 left, Sex sex) {
    const float angle = std::atan2(left.x, left.z - AxisAt) * (12 / Pi);
    const float row = clamp((Highest - left.y) / Spacing, 0.0f, Heights - 1.001f);
    const float column = clamp(angle, 0.0f, Angles - 1.001f);
    const vec4 down = Weights(row - std::floor(row)), round = Weights(column - std::floor(column));
    float radius = 0;
    for (int i = 0; i < 4; ++i) {
        const int y = clamp(int(row) + i - 1, 0, Heights - 1);
        for (int k = 0; k < 4; ++k)
            radius += down[i] * round[k] * Planes[y][min(std::abs(int(column) + k - 1), Angles - 1)];
    }
    const float sides = length(vec2(left.x, left.z - AxisAt)) - radius;
    const float chin = sex == Sex::Male ? -14.3f : -13.85f;
    const float below = (chin + 0.39f * (8 - left.z) - left.y) * 0.94f; // from there to the jaw's angle
    const float tongueBone = Ellipsoid(left - vec3(0, -12.3f, 3.4f), {2.6f, 2.0f, 2.8f});
    return Join(Overlap(sides * 0.9f, below, sex == Sex::Male ? 1.3f : 1.9f), tongueBone, 1.5f);
}

/// A pyramid with a rounded back, on which tip and wings sit.
float Nose(vec3 p, vec3 left, float smaller) {
    const vec3 flank = normalize(vec3(1.2f, 0.64f, 1.0f));
    const float beside = dot(WithoutEdge(p) - vec3(0.40f, -6.6f, 11.05f), flank);
    const float below = dot(p - vec3(0, -7.52f, 10.4f), normalize(vec3(0, -1, 0.27f)));
    const float room = max(max(p.y + 2.2f, 8.0f - p.z), left.x - 1.5f);
    const float pyramid = Overlap(Overlap(beside, below, 0.5f), room, 0.6f);
    const float back = Rod(p, {0, -2.7f, 8.60f}, {0, -6.4f, 10.76f}, 0.72f, 0.56f); // over the nasal bones
    const float tip = Ball(WithoutEdge(p) - vec3(0.24f, -6.78f + smaller, 10.84f - smaller), 0.56f);
    const float foot = Rod(p, {0, -7.25f, 10.7f}, {0, -7.75f, 9.6f}, 0.2f, 0.34f);
    return Join(Join(Join(pyramid, back, 1.1f), tip, 0.6f), foot, 0.3f);
}

/// Two drops, narrow towards the tip, from which a way leads inwards.
float Nostril(vec3 left) {
    return Join(Rod(left, {0.46f, -7.75f, 10.55f}, {0.84f, -7.55f, 10.05f}, 0.15f, 0.22f),
                Rod(left, {0.72f, -7.4f, 10.2f}, {0.52f, -6.2f, 9.2f}, 0.23f, 0.2f), 0.2f);
}

/// The wings are joined to nose and face at once, so that a groove stays behind them.
float WithNose(float face, vec3 p, vec3 left, Sex sex) {
    const float smaller = sex == Sex::Female ? 0.17f : 0;
    const float wing =
        Rod(left, {0.80f, -7.15f, 10.35f - smaller}, {1.36f - smaller, -6.98f, 9.40f}, 0.34f, 0.52f);
    return Carve(Join(Join(face, Nose(p, left, smaller), 0.6f), wing, 0.42f), Nostril(left), 0.1f);
}

// On these planes lie the soft forms, from the forehead down.
constexpr Stroke Strokes[] = {
    {{0, 1.5f, 9.3f}, {2.5f, 1.5f, 8.9f}, 2.2f, 0.10f, -0.10f},         // forehead
    {{1.2f, -1.35f, 9.0f}, {3.9f, -1.05f, 8.4f}, 0.9f, 0.04f, 0.20f},   // brow
    {{0, -1.7f, 9.2f}, {0.6f, -1.7f, 9.1f}, 0.9f, 0.04f, 0.14f},        // between the brows
    {{1.7f, -2.5f, 8.9f}, {2.3f, -2.4f, 8.8f}, 0.6f, 0.05f, 0.02f},     // inner end of the brow
    {{2.05f, -3.7f, 8.65f}, {2.2f, -3.7f, 8.6f}, 0.32f, -0.16f},        // the eye's inner corner
    {{2.3f, -2.45f, 8.85f}, {4.6f, -2.35f, 8.0f}, 0.55f, 0.10f, 0.03f}, // fold above the upper lid
    {{2.4f, -5.0f, 8.7f}, {3.5f, -5.3f, 8.5f}, 0.5f, -0.06f, -0.02f},   // below the lower lid
    {{3.7f, -6.3f, 8.2f}, {4.5f, -6.1f, 7.5f}, 1.4f, 0.22f, -0.06f},    // cheek
    {{5.9f, -5.4f, 5.2f}, {7.0f, -5.0f, 1.4f}, 1.1f, 0.02f, 0.12f},     // from it to the ear
    {{6.3f, -2.5f, 4.8f}, {6.5f, -1.5f, 4.4f}, 1.3f, -0.14f, -0.08f},   // temple
    {{5.5f, -8.0f, 5.4f}, {4.4f, -9.4f, 7.0f}, 1.6f, -0.12f, -0.08f},   // below the cheekbone
    {{2.0f, -7.2f, 9.1f}, {2.9f, -8.6f, 8.8f}, 0.5f, -0.03f, -0.03f},   // from the nose to the mouth's corner
    {{0, -7.9f, 9.9f}, {0, -8.6f, 10.0f}, 0.25f, -0.08f},               // philtrum
    {{0, -10.25f, 9.8f}, {0.9f, -10.2f, 9.6f}, 0.6f, 0.12f},            // below the lower lip
    {{2.5f, -9.45f, 9.0f}, {2.7f, -9.5f, 8.9f}, 0.45f, -0.06f},         // the mouth's corner
    {{0, -11.35f, 9.5f}, {1.0f, -11.25f, 9.2f}, 0.6f, -0.14f},          // above the chin
    {{0, -12.9f, 9.7f}, {0.5f, -13.0f, 9.5f}, 0.9f, 0.12f, 0.10f},      // chin
    {{1.6f, -13.4f, 8.8f}, {1.8f, -13.4f, 8.6f}, 0.9f, -0.10f, 0.25f},  // its corners
    {{5.8f, -11.1f, 1.5f}, {5.2f, -11.8f, 3.0f}, 1.6f, -0.04f, 0.24f},  // the jaw's angle
    {{6.1f, -8.2f, 3.6f}, {5.6f, -10.8f, 3.2f}, 1.7f, -0.20f, 0.18f},   // the muscle that closes the jaw
    {{2.4f, -12.7f, 7.6f}, {3.6f, -12.2f, 6.0f}, 1.2f, -0.04f, 0.14f},  // beside the chin
    {{4.9f, -11.8f, 2.2f}, {3.4f, -12.6f, 4.6f}, 1.1f, 0.4f, -0.4f},    // where vessels cross the jaw's edge
};

float FullnessOfLips(Sex sex) { return sex == Sex::Female ? 0.87f : 0.78f; }

/// A place on the red of the lips.
struct OnLips {
    float apart = 0, share = 1; // from the line where they meet: how far, and of the way to their edge
    float aside = 0;            // 1 in the middle, 0 at the mouth's corner
    bool isUpper = false;
};

OnLips PlaceOnLips(vec3 p, Sex sex) {
    const float x = std::abs(p.x), halfWidth = sex == Sex::Male ? 2.40f : 2.2f;
    const float aside = 1 - x * x / (halfWidth * halfWidth);
    if (aside <= 0 || p.z < 7 || p.y < -12 || p.y > -7.5f)
        return {};
    const float above = p.y + 9.5f + 0.05f * std::exp(-x * x * 4) - 0.01f * x * x;
    const bool isUpper = above > 0;
    const float bow = 1 - 0.2f * std::exp(-x * x * 12);
    const float size = FullnessOfLips(sex) * (isUpper ? 0.92f * aside * bow : 1.02f * std::pow(aside, 0.62f));
    return {std::abs(above), std::abs(above) / size, aside, isUpper};
}

/// How high the red of the lips stands out. It rolls in towards the line where they meet.
float Lips(vec3 p, Sex sex) {
    const auto [apart, share, aside, isUpper] = PlaceOnLips(p, sex);
    if (aside == 0)
        return 0;
    const float fuller = FullnessOfLips(sex),
                rolled = 1 - (isUpper ? 0.25f : 0.40f) * std::exp(-apart * apart * 14);
    const float red = share < 1 ? fuller * (isUpper ? 0.36f : 0.45f) * std::pow(1 - share * share, 1.8f) : 0;
    return (red * rolled - 0.2f * std::exp(-apart * apart * 90)) * std::sqrt(aside);
}

/// A shell over the eyeball with an opening. The skin goes on behind the eyeball's surface, so that it stays
/// closed, and a body without eyes looks like a statue.
float Lids(vec3 left, float face, Sex sex) {
    const vec3 q = left - EyeAt;
    const vec2 beside = BesideLids(left, sex);
    const float opening = max(beside.x, beside.y) * 0.8f;
    const float corners =
        min(Ball(q - vec3(-1.82f, 0, 0.62f), 0.75f), Ball(q - vec3(1.88f, 0.1f, -0.1f), 0.75f));
    const float ground = Join(Ellipsoid(q, {1.55f, 1.1f, 0.8f}), corners, 0.15f);
    const float lids = Ellipsoid(q - vec3(-0.05f, 0, 0), {1.8f, 1.5f, 1.46f});
    const float shape = Join(face, lids, mix(0.6f, 0.2f, smoothstep(-0.4f, 0.5f, q.y - 0.3f * q.x)));
    return q.z < 0 ? shape : Carve(shape, max(opening, -ground), 0.06f);
}

} // namespace

float DepthInNostril(vec3 left) { return Nostril(left) > 0.12f || left.z < 8 ? 0 : max(left.y + 7.9f, 0.0f); }

float AcrossLips(vec3 p, Sex sex) { return PlaceOnLips(p, sex).share; }

vec2 BesideLids(vec3 left, Sex sex) {
    const vec3 q = left - EyeAt;
    const float s = q.x / 1.5f, tilt = (sex == Sex::Male ? 0.06f : 0.09f) * q.x;
    const float upper =
        (sex == Sex::Male ? 0.35f : 0.41f) * (1 - s * s) * (1 + 0.25f * s * s - 0.15f * s) + tilt;
    const float lower = -0.52f * (1 - s * s) * (1 + 0.15f * s) + tilt;
    return {q.y - upper, lower - q.y};
}

float Face(vec3 p, Sex sex) {
    const vec3 left = OnLeft(p);
    const float face = WithNose(BigPlanes(left, sex), p, left, sex) - Relief(Strokes, p, sex) - Lips(p, sex);
    return Lids(left, face, sex);
}

} // namespace Drawing
