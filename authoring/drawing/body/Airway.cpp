/*
 * Shapes the windpipe and the bronchi from courses set by hand, whose points hold a place and, as
 * w, the pipe's radius. Pipes turns the courses into walled tubes, and Rings lays bands of
 * cartilage around them. BronchialTree joins tubes, fine branches and rings into one painted part
 * for each side, and MakeAirway adds these and the windpipe to the parts of the larynx.
 */
#include "authoring/drawing/body/Airway.h"

#include "authoring/drawing/body/Larynx.h"
#include "authoring/drawing/body/LungBranches.h"
#include "authoring/drawing/shapes/Pipes.h"

namespace Drawing {

namespace {

// Shared by the windpipe and the bronchi, so that their walls match where they meet.
constexpr float Wall = 0.18f;

/// It begins within the lowest cartilage of the larynx.
const Curve Windpipe{{{0, 147.2f, 3.68f, 0.9f},
                      {0, 146.0f, 3.45f, 0.93f},
                      {0, 143.9f, 2.5f, 0.9f},
                      {0, 141.7f, 1.1f, 0.87f},
                      {0, 139.5f, -0.3f, 0.86f},
                      {-0.1f, 137.3f, -1.7f, 0.88f}}};

/// The main bronchus, its lobes' bronchi, and one for each segment.
const std::vector<Curve> LeftBronchi{
    {{{0.1f, 137.5f, -1.7f, 0.68f},
      {1.8f, 136.0f, -1.9f, 0.64f},
      {3.6f, 134.9f, -2.2f, 0.6f},
      {5.2f, 133.4f, -3.4f, 0.52f},
      {6.2f, 130.8f, -4.9f, 0.4f},
      {7.0f, 126.8f, -6.0f, 0.2f}}},
    {{{4.0f, 134.6f, -2.4f, 0.48f}, // up before the lung's artery
      {5.6f, 134.6f, -1.9f, 0.36f},
      {7.0f, 136.6f, -1.6f, 0.26f},
      {7.4f, 140.2f, -2.4f, 0.14f}}},
    {{{6.9f, 136.2f, -1.6f, 0.24f}, {8.2f, 136.4f, -0.8f, 0.2f}, {8.8f, 136.4f, 0.8f, 0.11f}}},
    {{{5.6f, 134.6f, -1.9f, 0.32f},
      {7.6f, 133.0f, -1.6f, 0.24f},
      {9.6f, 132.4f, 0.8f, 0.14f},
      {10.2f, 131.0f, 3.2f, 0.09f}}},
    {{{7.6f, 133.0f, -1.6f, 0.2f}, {8.8f, 130.6f, 0.2f, 0.16f}, {9.4f, 128.4f, 2.6f, 0.09f}}},
    {{{5.6f, 132.6f, -4.0f, 0.32f}, {6.6f, 133.4f, -5.8f, 0.22f}, {7.0f, 134.0f, -6.2f, 0.11f}}},
    {{{6.1f, 131.0f, -4.8f, 0.3f}, {7.8f, 127.8f, -2.8f, 0.22f}, {8.8f, 124.6f, -0.6f, 0.11f}}},
    {{{6.8f, 129.8f, -4.0f, 0.26f}, {8.6f, 127.6f, -3.6f, 0.2f}, {10.2f, 124.2f, -4.2f, 0.11f}}}};

// The main bronchus has to come first here as on the left, because BronchialTree puts rings on the
// front curve and MakeAirway hands it to the windpipe's Pipes. A branch begins on or near the
// course that it leaves: the third starts at (-4.8, 136.4, -2.9), beside the second's point (-4.6,
// 136.2, -2.9).
const std::vector<Curve> RightBronchi{
    {{{-0.3f, 137.5f, -1.7f, 0.75f},
      {-1.8f, 136.0f, -2.3f, 0.72f},
      {-3.4f, 134.4f, -3.0f, 0.62f},
      {-4.8f, 132.2f, -3.9f, 0.54f},
      {-5.8f, 129.8f, -4.9f, 0.4f},
      {-6.8f, 125.8f, -6.0f, 0.2f}}},
    {{{-2.4f, 135.4f, -2.5f, 0.5f},
      {-4.6f, 136.2f, -2.9f, 0.42f},
      {-6.0f, 138.2f, -3.2f, 0.28f},
      {-6.8f, 140.8f, -3.0f, 0.14f}}},
    {{{-4.8f, 136.4f, -2.9f, 0.3f}, {-7.2f, 136.8f, -4.8f, 0.2f}, {-7.6f, 136.8f, -5.0f, 0.11f}}},
    {{{-4.8f, 136.4f, -2.9f, 0.3f}, {-7.2f, 136.0f, -0.4f, 0.22f}, {-8.2f, 135.4f, 1.6f, 0.11f}}},
    {{{-4.6f, 132.6f, -3.7f, 0.38f},
      {-6.2f, 131.0f, -1.2f, 0.28f},
      {-7.4f, 129.8f, 2.0f, 0.2f},
      {-7.6f, 128.6f, 5.0f, 0.11f}}},
    {{{-6.8f, 130.4f, 0.2f, 0.2f}, {-8.8f, 129.6f, 1.6f, 0.16f}, {-10.2f, 128.8f, 2.6f, 0.09f}}},
    {{{-5.0f, 131.8f, -4.1f, 0.32f}, {-6.2f, 132.8f, -5.8f, 0.22f}, {-6.8f, 133.4f, -6.2f, 0.11f}}},
    {{{-5.8f, 129.6f, -4.9f, 0.3f}, {-7.6f, 126.6f, -2.6f, 0.22f}, {-8.6f, 123.8f, -0.4f, 0.11f}}},
    {{{-5.8f, 129.6f, -5.0f, 0.28f}, {-8.4f, 126.4f, -4.6f, 0.2f}, {-10.0f, 123.4f, -4.2f, 0.11f}}}};

/// Bands of cartilage around a pipe from one share of its length to another, open at the back.
Mesh Rings(const Curve& pipe, float from, float to, int count) {
    constexpr int Pieces = 10;
    Mesh rings;
    for (int i = 0; i < count; ++i) {
        // The half puts each ring in the middle of its share, so none sits right at an end. Five
        // rings from 0.08 to 0.4 lie 0.064 apart, at 0.112, 0.176 and so on up to 0.368.
        const float t = mix(from, to, (float(i) + 0.5f) / float(count));
        const vec4 middle = pipe.At(t);
        // `front` is the direction nearest to z that stands square to the pipe. A pipe that ran
        // exactly along z would leave no side to normalise; these run mostly downwards.
        const vec3 along = pipe.Direction(t), side = normalize(cross(along, vec3(0, 0, 1))),
                   front = cross(side, along);
        Curve ring;
        for (int k = 0; k <= Pieces; ++k) {
            // Zero degrees is in front. Ten steps of 26.4 degrees lead from -132 to 132, which
            // leaves a gap of 96 degrees at the back.
            const float angle = glm::radians(-132 + 264.0f * float(k) / Pieces);
            ring.points.push_back(
                vec4(vec3(middle) + middle.w * (side * std::sin(angle) + front * std::cos(angle)), 0));
        }
        // The root lets bands shrink more slowly than their pipe: a radius of 0.9 gives about
        // 0.152, one of 0.64 gives 0.128. It is half the extent along the pipe, since the width is
        // turned that way below.
        const float breadth = 0.16f * std::sqrt(middle.w);
        rings.Append(Sweep(ring, {.halfSize = [&](float) { return vec2(breadth, 0.10f); },
                                  .widthTowards = [&](float) { return along; },
                                  .rings = 8,
                                  .around = 6,
                                  .squareness = 2.6f}));
    }
    return rings;
}

/// With rings on the main bronchus, and fine branches at the ends.
Part BronchialTree(const char* id, const std::vector<Curve>& courses) {
    // Tubes, fine branches and rings all start from these fitted courses, not from the given ones,
    // or they would come apart.
    const std::vector<Curve> bronchi = WithinLungs(courses);
    Part tree{Pipes(bronchi, Wall, {}, {Windpipe}), Tissue::Airway, id};
    tree.mesh.Append(LungBranches(bronchi, 2));
    // The paint needs one colour for each point, and resize fills just the added ones. So tubes
    // and branches get zero before the rings are appended, and the second resize colours the rings
    // alone.
    tree.paint.resize(tree.mesh.points.size(), vec4(0));
    tree.mesh.Append(Rings(bronchi.front(), 0.08f, 0.4f, 5));
    tree.paint.resize(tree.mesh.points.size(), vec4(0.86f, 0.83f, 0.69f, 0.9f));
    return tree;
}

} // namespace

// Only the larynx depends on `cell`. The windpipe's rings are a part of their own, of cartilage,
// while those of the bronchi are painted within the tree. They start at 0.17 of the length, as the
// windpipe's beginning lies within the larynx.
Parts MakeAirway(float cell) {
    Parts parts = MakeLarynx(cell);
    Append(parts, {{Pipes({Windpipe}, Wall, {LeftBronchi.front(), RightBronchi.front()}), Tissue::Airway,
                    "09330010"},
                   {Rings(Windpipe, 0.17f, 1, 17), Tissue::Cartilage, "09330020"},
                   BronchialTree("09320020", LeftBronchi),
                   BronchialTree("09310020", RightBronchi)});
    return parts;
}

} // namespace Drawing
