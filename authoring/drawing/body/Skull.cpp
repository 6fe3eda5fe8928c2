#include "authoring/drawing/body/Skull.h"

namespace Drawing {

namespace {

float BrowRidge(vec3 left) { return Rod(left, {1.2f, -1.25f, 8.0f}, {4.0f, -0.95f, 7.0f}, 0.62f); }

float UpperJaw(vec3 p, vec3 left) {
    const float body = Ellipsoid(p - vec3(0, -6.0f, 5.2f), {3.5f, 3.6f, 3.3f});
    const float lower = Ellipsoid(p - vec3(0, -7.4f, 5.9f), {3.05f, 2.1f, 2.75f});
    const float besideNose = Rod(left, {1.5f, -3.3f, 7.3f}, {2.3f, -6.6f, 6.7f}, 0.75f);
    return Join(Join(body, lower, 1.0f), besideNose, 0.8f);
}

/// The arch runs from the cheek to the front of the ear.
float CheekArch(vec3 left) {
    const vec3 cheek(5.3f, -4.9f, 5.2f), front(6.55f, -4.65f, 3.3f), back(6.55f, -4.35f, 1.2f),
        ear(5.9f, -4.0f, -0.6f);
    const float middle = Join(Rod(left, cheek, front, 0.42f), Rod(left, front, back, 0.38f), 0.4f);
    return Join(middle, Rod(left, back, ear, 0.40f), 0.5f);
}

float Cheekbone(vec3 left) {
    float cheek = Ellipsoid(TurnY(left - vec3(4.55f, -4.9f, 5.75f), 38), {1.65f, 1.15f, 0.85f});
    cheek = Join(cheek, Rod(left, {5.0f, -2.4f, 6.05f}, {5.0f, -4.4f, 5.8f}, 0.44f), 0.8f);
    cheek = Join(cheek, Rod(left, {2.6f, -4.9f, 6.9f}, {4.4f, -5.0f, 6.1f}, 0.6f), 0.7f);
    return Join(cheek, CheekArch(left), 0.5f);
}

/// Nearly a rectangle in front, narrower towards the back.
float EyeSocket(vec3 left) {
    const vec3 q = TurnZ(TurnY(left - vec3(3.22f, -3.0f, 7.3f), -14), 9);
    const float depth = Saturate((1.0f - q.z) / 5.0f);
    const vec2 radii = vec2(1.92f, 1.66f) * (1 - 0.62f * depth);
    const float x = std::pow(std::abs(q.x / radii.x), 2.7f), y = std::pow(std::abs(q.y / radii.y), 2.7f);
    return max((std::pow(x + y, 1 / 2.7f) - 1) * radii.y, -(q.z + 4.4f));
}

/// The shape of a pear, upside down.
float NoseOpening(vec3 left) {
    const float height = left.y + 5.55f, behind = 3.4f - left.z;
    const float halfWidth = mix(1.22f, 0.50f, smoothstep(-1.2f, 1.75f, height));
    const float upper = max(max(left.x - halfWidth, std::abs(height) - 1.55f), behind);
    const float lower = length(vec2(left.x - 0.58f, left.y + 6.55f)) - 0.66f;
    return Join(upper, max(lower, behind), 0.5f);
}

float NasalBones(vec3 p, vec3 left) {
    const float ridge = Rod(p, {0, -2.5f, 8.15f}, {0, -4.35f, 9.05f}, 0.42f);
    return Join(ridge, Rod(left, {0.5f, -2.6f, 7.8f}, {0.75f, -4.4f, 8.2f}, 0.40f), 0.9f);
}

/// What the upper teeth stand in.
float ToothRidge(vec3 left) {
    constexpr float End = 1.45f;
    const auto at = [](float angle) {
        return vec3(2.62f * std::sin(angle), -8.35f, 8.05f - 3.2f * (1 - std::cos(angle)));
    };
    float ridge = Rod(left, {2.6f, -8.35f, 5.2f}, {3.0f, -8.2f, 2.6f}, 0.75f);
    for (int i = 0; i < 8; ++i)
        ridge = min(ridge, Rod(left, at(End * i / 8), at(End * (i + 1) / 8), 0.72f));
    return ridge;
}

float Face(float skull, vec3 p, vec3 left) {
    skull = Join(skull, BrowRidge(left), 1.3f);
    skull = Join(skull, Rod(left, {3.9f, -1.05f, 7.0f}, {5.0f, -2.5f, 6.05f}, 0.46f), 0.9f);
    skull = Join(skull, UpperJaw(p, left), 1.2f);
    const float base = Ellipsoid(p - vec3(0, -4.6f, 0.5f), {3.6f, 2.0f, 4.6f});
    skull = Join(skull, base, 1.6f);
    return Join(skull, Cheekbone(left), 0.55f);
}

float Ear(float skull, vec3 left) {
    const float boneBehind = Rod(left, {5.3f, -4.0f, -1.5f}, {4.7f, -6.9f, -0.5f}, 1.45f, 0.55f);
    const float canal = Rod(left, {5.2f, -4.55f, -0.05f}, {8, -4.35f, -0.4f}, 0.34f);
    return Carve(Join(skull, boneBehind, 1.0f), canal, 0.25f);
}

float Eyes(float skull, vec3 left) {
    const float wall = Ellipsoid(TurnY(left - vec3(3.0f, -3.0f, 5.4f), -14), {2.15f, 2.0f, 2.9f});
    return Carve(Join(skull, wall, 0.5f), EyeSocket(left), 0.42f);
}

float Nose(float skull, vec3 p, vec3 left) {
    const float septum = Box(p - vec3(0, -5.4f, 5.8f), {0.09f, 1.9f, 1.6f}, 0.05f);
    skull = min(Carve(skull, NoseOpening(left), 0.35f), septum);
    skull = Join(skull, NasalBones(p, left), 0.45f);
    return Join(skull, Rod(p, {0, -7.2f, 8.0f}, {0, -7.05f, 8.75f}, 0.17f), 0.35f);
}

struct ToothSize {
    float upperWidth, lowerWidth, height, depth;
};

constexpr ToothSize FromTheMiddle[TeethOfOneSide] = {
    {0.86f, 0.585f, 1.05f, 0.62f}, {0.68f, 0.462f, 0.92f, 0.58f}, {0.78f, 0.671f, 1.08f, 0.72f},
    {0.72f, 0.706f, 0.86f, 0.82f}, {0.70f, 0.686f, 0.80f, 0.86f}, {1.02f, 1.000f, 0.74f, 1.02f},
    {1.00f, 0.980f, 0.70f, 1.02f}, {0.86f, 0.843f, 0.62f, 0.92f},
};

float WidthOf(const ToothSize& tooth, TeethRow row) {
    return row == TeethRow::Upper ? tooth.upperWidth : tooth.lowerWidth;
}

/// The row's middle line, `along` centimetres from the front.
vec3 InRow(float along, TeethRow row) {
    const bool isUpper = row == TeethRow::Upper;
    const float angle = min(along / 3.05f, 1.45f), straight = max(0.0f, along - 4.4f);
    const float width = isUpper ? 2.62f : 2.46f, front = isUpper ? 8.25f : 7.97f;
    return {width * std::sin(angle) + straight * 0.13f, 0,
            front - 3.2f * (1 - std::cos(angle)) - straight * 0.985f};
}

/// `p.y` runs from the biting edge to the root.
float OneTooth(vec3 p, const ToothSize& tooth, float width) {
    const float half = tooth.height / 2, y = p.y - half;
    const float taper = 1 - 0.20f * Saturate(y / half * 0.5f + 0.5f);
    const float depth = tooth.depth / 2 * (0.55f + 0.45f * Saturate(y / half + 0.9f));
    return Box({p.x / taper, y, p.z}, {width / 2 - 0.005f, half, depth}, 0.16f) * 0.85f;
}

/// The body of the jaw from the chin to its angle, along its lower edge, its middle and its upper edge.
const Curve JawLines[] = {
    {{{0, -12.35f, 8.05f, 0.66f},
      {1.5f, -12.5f, 7.75f, 0.64f},
      {2.75f, -12.15f, 6.2f, 0.58f},
      {3.6f, -11.45f, 4.1f, 0.54f},
      {4.45f, -10.45f, 1.9f, 0.46f}}},
    {{{0, -11.55f, 7.75f, 0.60f},
      {1.5f, -11.6f, 7.35f, 0.62f},
      {2.65f, -11.3f, 5.9f, 0.64f},
      {3.4f, -10.7f, 3.9f, 0.60f},
      {4.5f, -9.7f, 2.0f, 0.44f}}},
    {{{0, -10.85f, 7.65f, 0.50f},
      {1.45f, -10.85f, 7.2f, 0.54f},
      {2.5f, -10.7f, 5.7f, 0.60f},
      {3.0f, -10.2f, 3.6f, 0.60f},
      {4.45f, -9.0f, 2.4f, 0.40f}}},
};

/// The plate that rises to the joint before the ear.
float JawBranch(vec3 left) {
    static const std::vector<vec2> fromTheSide = {
        {1.24f, -8.86f}, {1.84f, -10.01f}, {2.86f, -9.86f}, {3.41f, -8.8f},  {3.01f, -6.6f},  {2.86f, -5.34f},
        {2.41f, -5.29f}, {2.0f, -5.95f},   {1.94f, -6.2f},  {1.34f, -6.04f}, {0.89f, -5.94f}, {0.69f, -6.2f}};
    const float outline = Polygon({left.z, left.y}, fromTheSide) - 0.20f;
    const float middle = 4.75f + 0.10f * (left.y + 10);
    const float plate = Plate(outline, std::abs(left.x - middle) - 0.14f, 0) - 0.22f;
    return Join(plate, Rod(left, {5.0f, -5.15f, 0.75f}, {5.85f, -5.05f, 0.6f}, 0.42f), 0.4f) * 0.9f;
}

} // namespace

float Braincase(vec3 p) {
    const vec3 left = OnLeft(p);
    const float vault = Ellipsoid(p - vec3(0, 0.6f, -1.2f), {7.1f, 6.9f, 8.2f});
    const float forehead = Ellipsoid(p - vec3(0, 1.0f, 2.6f), {5.9f, 5.6f, 6.2f});
    const vec3 rounded(std::sqrt(p.x * p.x + 1.5f), p.y, p.z); // without an edge in the middle
    const float back = Ellipsoid(rounded - vec3(3.0f, -1.4f, -4.2f), {4.0f, 4.6f, 5.0f});
    const float temple = Ellipsoid(left - vec3(9.5f, -2.6f, 5.0f), {4.0f, 4.6f, 4.4f});
    return Carve(Join(Join(vault, forehead, 3.0f), back, 3.0f), temple, 2.0f);
}

float Skull(vec3 p) {
    const vec3 left = OnLeft(p);
    float skull = Face(Braincase(p), p, left);
    skull = Nose(Eyes(Ear(skull, left), left), p, left);
    skull = Join(skull, ToothRidge(left), 0.7f);
    const float palate = Ellipsoid(p - vec3(0, -9.3f, 5.0f), {2.0f, 1.5f, 3.0f});
    const float behindCheek = Ellipsoid(left - vec3(5.35f, -4.0f, 3.6f), {0.72f, 1.9f, 1.7f});
    return Carve(Carve(skull, palate, 0.4f), behindCheek, 0.35f);
}

float Jaw(vec3 p) {
    const vec3 left = OnLeft(p);
    float jaw = 1e9f;
    for (const Curve& line : JawLines)
        jaw = Join(jaw, Around(left, line, 14), 0.5f);
    jaw = Join(jaw, JawBranch(left), 0.6f);
    jaw = Join(jaw, Ellipsoid(p - vec3(0, -12.2f, 8.25f), {1.0f, 0.75f, 0.6f}), 0.7f);
    return Join(jaw, Ball(left - vec3(1.15f, -12.55f, 7.9f), 0.46f), 0.7f);
}

vec3 MiddleOfTooth(int index, TeethRow row) {
    float along = 0;
    for (int i = 0; i <= index; ++i)
        along += (i < index ? 1.0f : 0.5f) * WidthOf(FromTheMiddle[i], row);
    const float half = FromTheMiddle[index].height / 2;
    return InRow(along, row) + vec3(0, row == TeethRow::Upper ? half - 9.75f : -9.98f - half, 0);
}

float Tooth(vec3 p, int index, TeethRow row) {
    const vec3 middle = MiddleOfTooth(index, row), way = p - middle;
    const ToothSize& tooth = FromTheMiddle[index];
    float along = 0;
    for (int i = 0; i <= index; ++i)
        along += (i < index ? 1.0f : 0.5f) * WidthOf(FromTheMiddle[i], row);
    const vec3 tangent = normalize(InRow(along + 0.1f, row) - InRow(along - 0.1f, row));
    const float fromEdge = (row == TeethRow::Upper ? way.y : -way.y) + tooth.height / 2;
    const vec3 own(dot(way, tangent), fromEdge, dot(way, vec3(-tangent.z, 0, tangent.x)));
    return OneTooth(own, tooth, WidthOf(tooth, row));
}

float Teeth(vec3 p, TeethRow row) {
    float nearest = 1e9f;
    for (int i = 0; i < TeethOfOneSide; ++i)
        nearest = min(nearest, Tooth(OnLeft(p), i, row));
    return nearest;
}

} // namespace Drawing
