#include "authoring/drawing/body/Teeth.h"

#include <array>

namespace Drawing {

namespace {

enum class Crown { Chisel, Point, TwoCusps, FourCusps };

struct ToothSize {
    Crown crown;
    float upperWidth, lowerWidth, height, depth, root;
};

constexpr ToothSize FromTheMiddle[TeethOfOneSide] = {
    {Crown::Chisel, 0.86f, 0.54f, 1.02f, 0.66f, 1.2f},
    {Crown::Chisel, 0.66f, 0.59f, 0.94f, 0.62f, 1.2f},
    {Crown::Point, 0.76f, 0.68f, 1.04f, 0.78f, 1.5f},
    {Crown::TwoCusps, 0.70f, 0.70f, 0.84f, 0.90f, 1.2f},
    {Crown::TwoCusps, 0.67f, 0.71f, 0.78f, 0.90f, 1.2f},
    {Crown::FourCusps, 1.00f, 1.08f, 0.72f, 1.06f, 1.1f},
    {Crown::FourCusps, 0.94f, 1.02f, 0.70f, 1.04f, 1.0f},
    {Crown::FourCusps, 0.84f, 0.96f, 0.64f, 0.94f, 0.8f},
};

/// The rows seen from above, from the front to the back.
const Curve UpperArch{{{0, 0, 9.0f, 0},
                       {1.0f, 0, 8.78f, 0},
                       {1.9f, 0, 8.02f, 0},
                       {2.45f, 0, 6.95f, 0},
                       {2.75f, 0, 5.8f, 0},
                       {2.93f, 0, 4.6f, 0},
                       {2.98f, 0, 3.2f, 0}}};
const Curve LowerArch{{{0, 0, 8.62f, 0},
                       {0.9f, 0, 8.42f, 0},
                       {1.7f, 0, 7.72f, 0},
                       {2.25f, 0, 6.7f, 0},
                       {2.6f, 0, 5.6f, 0},
                       {2.9f, 0, 4.3f, 0},
                       {3.1f, 0, 2.9f, 0}}};

/// Where a tooth stands: the middle of its neck, and what leads along the row, to the root and inwards.
struct Stand {
    vec3 neck, along, up, inwards;
    float width;
};

float WidthOf(int index, TeethRow row) {
    const ToothSize& tooth = FromTheMiddle[index];
    return row == TeethRow::Upper ? tooth.upperWidth : tooth.lowerWidth;
}

/// The place on the arch that lies this far from the middle along the row.
float PlaceAlong(const Curve& arch, float distance) {
    constexpr int Steps = 240;
    vec3 from(arch.At(0));
    for (int i = 1; i <= Steps; ++i) {
        const vec3 to(arch.At(float(i) / Steps));
        distance -= length(to - from);
        if (distance <= 0)
            return float(i) / Steps;
        from = to;
    }
    return 1;
}

Stand StandOf(int index, TeethRow row) {
    const bool isUpper = row == TeethRow::Upper;
    const Curve& arch = isUpper ? UpperArch : LowerArch;
    float distance = WidthOf(index, row) / 2 - 0.02f;
    for (int i = 0; i < index; ++i)
        distance += WidthOf(i, row);
    const float place = PlaceAlong(arch, distance), side = isUpper ? 1.0f : -1.0f;
    const vec3 along = arch.Direction(place), outwards(-along.z, 0, along.x);
    // The row rises a little towards the back, and front teeth lean forward.
    const float edge = (isUpper ? -10.02f : -9.86f) + 0.035f * float(index * index) / 7;
    const vec3 lean = outwards * (index < 3 ? -0.22f : isUpper ? -0.06f : 0.10f);
    const vec3 up = normalize(vec3(0, side, 0) + lean);
    return {vec3(arch.At(place)) + vec3(0, edge + side * FromTheMiddle[index].height, 0), along, up,
            -normalize(outwards - up * dot(outwards, up)), WidthOf(index, row)};
}

const Stand& StandAt(int index, TeethRow row) {
    static const auto stands = [] {
        std::array<Stand, 2 * TeethOfOneSide> all;
        for (int i = 0; i < TeethOfOneSide; ++i) {
            all[std::size_t(i)] = StandOf(i, TeethRow::Upper);
            all[std::size_t(i + TeethOfOneSide)] = StandOf(i, TeethRow::Lower);
        }
        return all;
    }();
    return stands[std::size_t(index + (row == TeethRow::Lower ? TeethOfOneSide : 0))];
}

/// Its origin lies in the neck; x along the row, y to the root, z inwards.
vec3 InTooth(vec3 p, const Stand& stand) {
    const vec3 way = p - stand.neck;
    return {dot(way, stand.along), dot(way, stand.up), dot(way, stand.inwards)};
}

float CrownShape(vec3 q, const ToothSize& tooth, float width) {
    const float fromEdge = Saturate((q.y + tooth.height) / tooth.height), half = width / 2 - 0.004f;
    const float neck = mix(1.0f, 0.84f, smoothstep(0.5f, 1.0f, fromEdge));
    const bool isFront = tooth.crown == Crown::Chisel || tooth.crown == Crown::Point;
    const float depth =
        tooth.depth / 2 * (isFront ? mix(0.30f, 1.0f, std::sqrt(fromEdge)) : mix(0.82f, 1.0f, fromEdge));
    // Front teeth bulge outwards and are hollow behind.
    const float bow = isFront ? 0.10f * (1 - fromEdge) - 0.06f : 0;
    float top = -tooth.height;
    const float x = q.x / half, z = q.z / (tooth.depth / 2);
    if (tooth.crown == Crown::Point)
        top += 0.20f * std::abs(x);
    else if (tooth.crown == Crown::TwoCusps)
        top += 0.20f * std::exp(-z * z * 14) + 0.12f * x * x;
    else if (tooth.crown == Crown::FourCusps)
        top += 0.15f * max(std::exp(-z * z * 16), std::exp(-x * x * 18)) + 0.07f * (x * x + z * z);
    else
        top += 0.05f * x * x;
    const float power = 3.2f;
    const float round = std::pow(std::pow(std::abs(q.x / (half * neck)), power) +
                                     std::pow(std::abs((q.z - bow) / (depth * neck)), power),
                                 1 / power);
    const float sides = (round - 1) * min(half * neck, depth);
    return Overlap(max(sides, q.y - 0.02f), top - q.y, 0.12f) * 0.8f;
}

float RootShape(vec3 q, const ToothSize& tooth, float width, TeethRow row) {
    if (tooth.crown != Crown::FourCusps) { // as broad and as deep as the crown asks for
        const float narrow = min(width, tooth.depth);
        return Rod(q * vec3(narrow / width, 1, narrow / tooth.depth), {0, -0.1f, 0}, {0, tooth.root, 0.1f},
                   narrow * 0.37f, 0.09f);
    }
    const vec3 pair(std::abs(q.x), q.y, q.z);
    const float trunk = Rod(q, {0, -0.1f, 0}, {0, 0.25f, 0}, width * 0.36f);
    if (row == TeethRow::Lower)
        return Join(trunk,
                    Rod(pair, {width * 0.2f, 0, 0}, {width * 0.26f, tooth.root, 0.05f}, width * 0.2f, 0.08f),
                    0.15f);
    // Two towards the cheek, and a longer one that spreads towards the palate.
    const float cheek = Rod(pair, {width * 0.2f, 0.1f, -0.13f * tooth.depth},
                            {width * 0.26f, tooth.root, -0.24f * tooth.depth}, width * 0.17f, 0.08f);
    const float palate = Rod(q, {0, 0.1f, 0.2f * tooth.depth}, {0, tooth.root + 0.1f, 0.42f * tooth.depth},
                             width * 0.19f, 0.09f);
    return Join(trunk, min(cheek, palate), 0.12f);
}

} // namespace

vec3 NeckOfTooth(int index, TeethRow row) { return StandAt(index, row).neck; }

float Tooth(vec3 p, int index, TeethRow row) {
    const Stand& stand = StandAt(index, row);
    const vec3 q = InTooth(p, stand);
    const ToothSize& tooth = FromTheMiddle[index];
    return Join(CrownShape(q, tooth, stand.width), RootShape(q, tooth, stand.width, row), 0.12f);
}

float WithSockets(float jaw, vec3 left, TeethRow row) {
    constexpr float Wall = 0.14f, Play = 0.015f;
    float teeth = 1e9f, roots = 1e9f, aside = 1e9f, behindRim = 0, weights = 1e-9f;
    for (int i = 0; i < TeethOfOneSide; ++i) {
        const Stand& stand = StandAt(i, row);
        const vec3 q = InTooth(left, stand);
        if (length(q) > 2.5f)
            continue;
        teeth = min(teeth, Tooth(left, i, row));
        roots = min(roots, RootShape(q, FromTheMiddle[i], stand.width, row));
        const float away = length(vec2(q.x, q.z)), weight = std::exp(-4 * away * away);
        aside = min(aside, away);
        // The rim lies a little behind the necks, less so between the teeth.
        const float between = min(std::abs(q.x) / stand.width * 2, 1.0f);
        behindRim += weight * (q.y - 0.11f + 0.09f * between * between);
        weights += weight;
    }
    if (teeth > 1)
        return jaw;
    behindRim /= weights;
    const float walls = Overlap(roots - Wall, -behindRim, 0.06f);
    return Carve(Join(jaw, walls, 0.12f), min(teeth - Play, max(behindRim, aside - 0.8f)), 0.03f);
}

float Teeth(vec3 p, TeethRow row) {
    const vec3 left = OnLeft(p);
    float nearest = 1e9f;
    for (int i = 0; i < TeethOfOneSide; ++i) {
        const float away = length(left - NeckOfTooth(i, row)) - 2; // none is larger
        nearest = min(nearest, away > 0.5f ? away : Tooth(left, i, row));
    }
    return nearest;
}

} // namespace Drawing
