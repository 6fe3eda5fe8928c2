#include "authoring/drawing/body/Skull.h"
#include "authoring/drawing/body/Teeth.h"

namespace Drawing {

namespace {

/// Body and branch seen from above: x to the left, y to the front, from the chin to the joint.
constexpr vec2 Arch[] = {{0, 8.35f},   {0.65f, 8.22f}, {1.25f, 7.85f}, {1.8f, 7.25f},
                         {2.3f, 6.4f}, {2.8f, 5.5f},   {3.3f, 4.6f},   {3.85f, 3.7f},
                         {4.3f, 2.8f}, {4.62f, 1.8f},  {4.92f, 0.9f},  {5.1f, 0.3f}};

/// The jaw rolled out flat: how far along the arch, how high, and how far beside it to the outside.
vec3 RolledOut(vec3 left) {
    const vec2 p(left.x, left.z);
    float nearest = 1e9f, passed = 0;
    vec3 found(0);
    for (std::size_t i = 0; i + 1 < std::size(Arch); ++i) {
        const vec2 way = Arch[i + 1] - Arch[i];
        const float size = length(way), free = dot(p - Arch[i], way) / (size * size);
        // Its ends run on straight.
        const float along = clamp(free, i == 0 ? -9.0f : 0.0f, i + 2 == std::size(Arch) ? 9.0f : 1.0f);
        const vec2 apart = p - Arch[i] - way * along;
        if (const float distance = length(apart); distance < nearest) {
            nearest = distance;
            found = {passed + along * size, left.y,
                     way.y * apart.x - way.x * apart.y > 0 ? -distance : distance};
        }
        passed += size;
    }
    return found;
}

constexpr vec3 ChinKnob(0, -12.4f, 8.8f);
constexpr Landmark MentalForamen{"Mental foramen", {2.2f, -11.85f, 6.2f}, {3.3f, -11.75f, 7.3f}, 0.30f};
constexpr Landmark MandibularForamen{
    "Mandibular foramen", {4.05f, -8.50f, 1.60f}, {4.48f, -9.40f, 2.17f}, 0.28f};

/// Chin, lower edge, angle, joint, notch, coronoid process and the edge that holds the teeth.
float Outline(vec2 p) {
    static const std::vector<vec2> corners = {
        {-2, -13.0f},    {0.9f, -13.1f},  {1.7f, -13.05f},  {2.8f, -12.75f},  {4.2f, -12.42f},
        {5.6f, -12.02f}, {6.8f, -11.68f}, {7.75f, -11.36f}, {8.42f, -10.92f}, {8.84f, -10.2f},
        {9.02f, -9.5f},  {9.15f, -8.3f},  {9.4f, -7.0f},    {9.8f, -5.8f},    {9.45f, -5.7f},
        {9.0f, -6.55f},  {8.6f, -7.0f},   {8.15f, -7.1f},   {7.75f, -6.9f},   {7.45f, -6.35f},
        {7.25f, -5.75f}, {7.05f, -5.65f}, {6.85f, -6.2f},   {6.85f, -7.2f},   {6.85f, -8.4f},
        {6.75f, -9.6f},  {6.5f, -10.6f},  {3, -10.85f},     {-2, -11.0f}};
    return Polygon(p, corners) - 0.3f;
}

} // namespace

float Jaw(vec3 p) {
    const vec3 left = OnLeft(p), flat = RolledOut(left);
    const float branch = smoothstep(5.4f, 7.2f, flat.x), low = smoothstep(-11.0f, -12.9f, flat.y);
    const float halfThickness = mix(mix(0.46f, 0.62f, low), 0.27f, branch);
    // The branch turns outwards at its lower end.
    const float beside = flat.z - branch * 0.12f * smoothstep(-9.4f, -11.5f, flat.y);
    float jaw = Plate(Outline({flat.x, flat.y}), std::abs(beside) - halfThickness,
                      mix(0.27f, 0.56f, low * (1 - branch)));
    jaw =
        Join(jaw, Rod(left, {3.8f, -11.0f, 4.0f}, {4.4f, -7.6f, 2.85f}, 0.22f, 0.16f), 0.4f); // oblique line
    const float head = Ellipsoid(TurnY(left - vec3(5.05f, -5.55f, 0.55f), 14), {0.98f, 0.42f, 0.46f});
    jaw = Join(jaw, head, 0.45f);
    const float lingula = Rod(left, {4.17f, -9.25f, 2.54f}, {4.11f, -8.85f, 2.22f}, 0.25f, 0.15f);
    jaw = Join(jaw, lingula, 0.2f);
    jaw = Carve(jaw, Rod(left, MandibularForamen.from, MandibularForamen.to, 0.29f, 0.15f), 0.08f);
    jaw = Join(jaw, Ellipsoid(p - ChinKnob, {0.85f, 0.70f, 0.46f}), 0.8f);
    jaw = Join(jaw, Ball(left - vec3(1.15f, -12.9f, 8.1f), 0.38f), 0.7f);
    for (int i = 4; i + 1 < TeethOfOneSide; ++i) { // the last teeth stand on its inner side
        const vec3 below(0, -0.5f, 0);
        jaw = Join(jaw,
                   Rod(left, NeckOfTooth(i, TeethRow::Lower) + below,
                       NeckOfTooth(i + 1, TeethRow::Lower) + below, 0.46f),
                   0.5f);
    }
    for (int i = 0; i < 6; ++i) { // what the roots push outwards
        const vec3 neck = NeckOfTooth(i, TeethRow::Lower), out = normalize(vec3(neck.x, 0, neck.z - 4.5f));
        jaw = Join(jaw, Rod(left, neck + out * 0.12f, neck + out * 0.1f - vec3(0, 0.9f, 0), 0.3f, 0.16f),
                   0.22f);
    }
    const float mental = Rod(left, MentalForamen.from, MentalForamen.to, 0.15f);
    return Carve(jaw, mental, 0.12f) * 0.9f;
}

std::vector<Landmark> LandmarksOfJaw() {
    return {MentalForamen, MandibularForamen, {"Mental protuberance", ChinKnob, ChinKnob, 0.9f, {0, 0, 1}}};
}

} // namespace Drawing
