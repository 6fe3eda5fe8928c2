/*
 * Makes the muscles as meshes, in three ways. Those in the table are flattened sections swept
 * along a curve; the trapezius is a curved sheet and the diaphragm a shell cut from an ellipsoid,
 * and both of these are polygonised from distance functions. MakeMuscles runs through the table
 * first, then adds the other two with ids of their own. Paired muscles are modelled on the left
 * side, and AppendPair takes care of the pair.
 */
#include "content/drawing/body/Muscles.h"

#include "content/drawing/shapes/Sheet.h"

namespace Drawing {

namespace {

/// From origin to insertion; the points tell half the width.
struct Muscle {
    const char* id;
    // At 0.36, a point with half a width of 3.8 gets half a thickness of about 1.37.
    float flatness; // how thick it is, as a part of its width
    // Must point across the course, never along it, or the section has no clear direction for its
    // width. A muscle that runs down the body can take ToLeft or ToFront; "03320010" runs outwards
    // from x = 2 to 19.8 and so takes Upwards.
    vec3 widthTowards;
    Curve course;
};

constexpr vec3 ToLeft(1, 0, 0), Upwards(0, 1, 0), ToFront(0, 0, 1);

// Each course lists x, y, z and half the width, with x above 0 throughout, since only the left
// side is described. Thin ends such as 0.35 make tendons, and wide ones such as 5.2 make broad
// attachments. A new row needs no other code, as MakeMuscles takes whatever stands here; shapes
// that one swept section can't give need a distance function, like the two below.
const Muscle Muscles[] = {
    // Head and neck.
    {"03120010",
     0.35f,
     ToFront,
     {{{6.5f, 160.2f, 5.4f, 1.2f}, {6.2f, 157.5f, 5.0f, 1.5f}, {5.3f, 154.6f, 4.6f, 1.2f}}}},
    {"03120020",
     0.16f,
     ToFront,
     {{{7.0f, 167.5f, 2.4f, 3.0f}, {7.0f, 163.8f, 3.2f, 3.0f}, {6.0f, 160.0f, 5.2f, 1.0f}}}},
    {"03220010",
     0.55f,
     ToLeft,
     {{{5.6f, 158.0f, 1.2f, 0.9f}, {4.9f, 151.5f, 3.0f, 1.3f}, {2.6f, 144.6f, 6.2f, 0.8f}}}},
    // Trunk.
    {"03320010",
     0.17f,
     Upwards,
     {{{2.0f, 134.0f, 10.4f, 5.2f},
       {8.6f, 135.2f, 11.0f, 5.2f},
       {14.6f, 137.2f, 6.6f, 3.4f},
       {19.8f, 135.6f, 0.0f, 1.2f}}}},
    {"03320020",
     0.30f,
     ToLeft,
     {{{8.4f, 130.0f, 11.2f, 2.0f}, {11.4f, 136.6f, 7.6f, 1.7f}, {14.8f, 143.0f, 1.6f, 0.6f}}}},
    {"03320030",
     0.13f,
     {0.8f, -0.5f, 0},
     {{{5.5f, 112.0f, -9.6f, 4.6f},
       {10.0f, 121.0f, -10.6f, 5.6f},
       {15.2f, 130.5f, -7.6f, 3.4f},
       {18.6f, 136.5f, -2.6f, 1.0f}}}},
    {"03320040",
     0.60f,
     ToLeft,
     {{{2.4f, 150.0f, -4.6f, 1.0f},
       {3.2f, 135.0f, -10.4f, 1.5f},
       {3.3f, 120.0f, -9.4f, 2.2f},
       {3.0f, 107.0f, -6.2f, 2.2f},
       {2.4f, 97.0f, -8.6f, 1.0f}}}},
    {"03420010",
     0.20f,
     ToLeft,
     {{{3.9f, 126.5f, 11.4f, 2.8f},
       {3.7f, 115.0f, 11.4f, 3.2f},
       {3.5f, 103.0f, 9.6f, 2.9f},
       {1.9f, 90.8f, 6.4f, 1.0f}}}},
    {"03420020",
     0.10f,
     ToFront,
     {{{13.4f, 125.0f, 3.0f, 4.6f}, {14.0f, 115.0f, 2.4f, 6.6f}, {13.8f, 104.6f, 1.4f, 4.6f}}}},
    // Arm.
    {"03620010",
     0.36f,
     ToFront,
     {{{17.0f, 145.4f, -2.2f, 2.4f},
       {20.0f, 143.6f, -2.0f, 3.8f},
       {21.3f, 138.8f, -1.9f, 3.8f},
       {21.5f, 133.5f, -1.9f, 2.5f},
       {21.2f, 128.0f, -1.9f, 0.7f}}}},
    {"03620020",
     0.85f,
     ToLeft,
     {{{17.9f, 140.5f, 1.2f, 0.6f},
       {20.0f, 131.0f, 1.4f, 1.8f},
       {21.5f, 121.0f, 1.2f, 1.9f},
       {23.0f, 112.6f, 0.6f, 0.6f},
       {24.4f, 107.6f, 0.0f, 0.35f}}}},
    {"03620030",
     0.70f,
     ToLeft,
     {{{20.9f, 127.5f, -0.6f, 1.0f}, {21.9f, 118.0f, -0.8f, 2.0f}, {22.3f, 109.0f, -0.8f, 0.7f}}}},
    {"03620040",
     0.75f,
     ToLeft,
     {{{18.4f, 138.6f, -4.4f, 1.0f},
       {20.2f, 129.0f, -4.8f, 2.5f},
       {21.8f, 119.0f, -5.0f, 2.2f},
       {22.6f, 112.8f, -4.8f, 0.9f}}}},
    {"03620050",
     0.70f,
     ToLeft,
     {{{24.0f, 118.5f, -2.4f, 0.6f},
       {25.8f, 109.0f, -0.4f, 1.5f},
       {27.2f, 99.0f, 1.8f, 1.1f},
       {28.4f, 88.8f, 3.8f, 0.35f}}}},
    {"03620060",
     0.70f,
     ToLeft,
     {{{20.3f, 112.2f, -2.4f, 0.6f},
       {22.6f, 104.5f, 0.8f, 1.8f},
       {25.3f, 95.0f, 2.6f, 1.0f},
       {27.3f, 86.0f, 4.4f, 0.35f}}}},
    {"03620070",
     0.60f,
     ToLeft,
     {{{25.2f, 112.4f, -3.6f, 0.6f},
       {25.6f, 104.5f, -3.0f, 1.7f},
       {26.2f, 95.5f, -0.8f, 1.1f},
       {27.0f, 86.0f, 1.2f, 0.5f}}}},
    // Hip and thigh.
    {"03520010",
     0.70f,
     ToLeft,
     {{{3.2f, 113.0f, -1.2f, 1.0f},
       {5.4f, 101.0f, 1.0f, 2.0f},
       {9.2f, 93.6f, 4.0f, 1.7f},
       {11.6f, 84.4f, -0.8f, 0.6f}}}},
    {"03520020",
     0.38f,
     {0.6f, 0.8f, 0},
     {{{4.6f, 97.0f, -9.4f, 3.6f},
       {9.0f, 91.5f, -9.6f, 5.2f},
       {13.6f, 85.0f, -6.2f, 4.2f},
       {14.2f, 78.0f, -2.2f, 0.9f}}}},
    {"03520030",
     0.24f,
     ToFront,
     {{{12.8f, 104.0f, -1.6f, 4.2f}, {14.2f, 98.0f, -1.4f, 4.2f}, {15.3f, 90.5f, -1.2f, 1.0f}}}},
    {"03720010",
     0.70f,
     ToLeft,
     {{{10.7f, 94.4f, 4.6f, 0.6f},
       {11.6f, 82.0f, 5.0f, 2.1f},
       {11.0f, 68.0f, 5.4f, 2.4f},
       {9.9f, 57.5f, 4.4f, 1.4f},
       {9.3f, 52.4f, 4.4f, 0.9f}}}},
    {"03720020",
     0.75f,
     ToFront,
     {{{14.6f, 88.0f, 0.6f, 1.0f},
       {14.8f, 76.0f, 1.6f, 3.0f},
       {13.6f, 64.0f, 2.2f, 3.0f},
       {11.2f, 52.8f, 3.2f, 0.8f}}}},
    {"03720030",
     0.75f,
     ToFront,
     {{{11.2f, 82.0f, 2.2f, 0.8f},
       {8.6f, 70.0f, 2.8f, 2.2f},
       {6.9f, 58.0f, 2.2f, 2.6f},
       {7.7f, 51.6f, 3.2f, 0.8f}}}},
    {"03720040",
     0.40f,
     ToLeft,
     {{{12.4f, 98.0f, 5.8f, 0.6f},
       {8.8f, 84.0f, 7.0f, 1.3f},
       {5.2f, 68.0f, 4.0f, 1.4f},
       {4.6f, 52.0f, -2.4f, 1.1f},
       {7.2f, 41.6f, -0.2f, 0.5f}}}},
    {"03720050",
     0.55f,
     ToLeft,
     {{{3.6f, 85.4f, 0.8f, 1.0f},
       {6.6f, 76.0f, -0.8f, 3.2f},
       {8.2f, 64.0f, -1.2f, 2.2f},
       {6.6f, 51.6f, -1.2f, 0.4f}}}},
    {"03720060",
     0.80f,
     ToLeft,
     {{{6.8f, 83.2f, -4.6f, 0.7f},
       {10.6f, 72.0f, -5.0f, 2.0f},
       {11.8f, 58.5f, -4.4f, 1.9f},
       {12.9f, 44.4f, -4.0f, 0.4f}}}},
    {"03720070",
     0.80f,
     ToLeft,
     {{{6.0f, 83.0f, -4.6f, 0.7f},
       {7.0f, 70.0f, -5.6f, 2.0f},
       {6.4f, 57.0f, -5.2f, 1.7f},
       {5.2f, 46.4f, -3.8f, 0.45f},
       {6.9f, 41.0f, -0.6f, 0.4f}}}},
    // Leg.
    {"03720080",
     0.48f,
     ToLeft,
     {{{9.2f, 50.6f, -4.6f, 2.2f},
       {9.3f, 41.5f, -6.4f, 3.9f},
       {9.1f, 33.5f, -6.8f, 3.6f},
       {8.7f, 23.0f, -5.6f, 1.3f},
       {8.7f, 11.0f, -7.0f, 0.6f},
       {8.7f, 4.4f, -8.6f, 0.8f}}}},
    {"03720090",
     0.45f,
     ToLeft,
     {{{10.0f, 42.4f, -4.2f, 1.8f},
       {9.5f, 32.0f, -4.6f, 3.4f},
       {9.0f, 20.0f, -4.4f, 2.2f},
       {8.8f, 12.0f, -5.8f, 0.6f}}}},
    {"03720100",
     0.80f,
     ToLeft,
     {{{11.3f, 43.0f, -0.4f, 0.7f},
       {10.9f, 34.0f, 0.4f, 1.5f},
       {9.9f, 23.0f, 0.0f, 1.1f},
       {8.2f, 11.0f, 0.6f, 0.45f},
       {7.0f, 5.8f, 4.4f, 0.4f}}}},
};

/// From nape and spine to the shoulder.
float Trapezius(vec3 p) {
    // Three lines of five points, each from top to bottom: the first beside the spine at x = 0.5,
    // the last along the outer edge, which reaches x = 15.4 at the shoulder. Points with the same
    // place in their lines belong together, so a new height has to be added to all three. Being
    // static, the sheet is built once and not for every sampled point.
    static const Sheet sheet({{{{0.5f, 156.0f, -4.0f, 0.30f},
                                {0.5f, 148.0f, -6.8f, 0.30f},
                                {0.5f, 139.0f, -11.2f, 0.30f},
                                {0.5f, 129.0f, -12.2f, 0.25f},
                                {0.5f, 119.0f, -10.4f, 0.30f}}},
                              {{{3.6f, 154.6f, -3.8f, 0.45f},
                                {6.0f, 147.6f, -6.4f, 0.55f},
                                {8.5f, 141.8f, -12.0f, 0.45f},
                                {6.0f, 134.0f, -12.8f, 0.35f},
                                {1.9f, 121.5f, -11.0f, 0.32f}}},
                              {{{5.0f, 153.4f, -2.6f, 0.35f},
                                {11.0f, 147.4f, -4.4f, 0.40f},
                                {15.4f, 146.0f, -6.6f, 0.30f},
                                {10.5f, 141.0f, -12.4f, 0.25f},
                                {2.4f, 120.4f, -10.6f, 0.30f}}}},
                             16, 24);
    return sheet.Distance(p);
}

} // namespace

// The top of this ellipsoid lies at 112.5 + 12.2 = 124.7. Values are negative inside, which is the
// room under the dome. The function stands outside the unnamed namespace, so code elsewhere can
// use the same shape, and a change here moves the muscle and that code together.
float BelowDiaphragm(vec3 p) { return Ellipsoid(p - vec3(0, 112.5f, 1.0f), {13.0f, 12.2f, 8.8f}); }

Parts MakeMuscles(float cell) {
    Parts parts;
    for (const Muscle& muscle : Muscles) {
        // Both functions refer to the current row, so they mustn't be kept beyond this round of
        // the loop. The first gives half the width and half the thickness at t, the second the
        // same direction all along.
        const auto size = [&](float t) { return muscle.course.At(t).w * vec2(1, muscle.flatness); };
        const auto towards = [&](float) { return muscle.widthTowards; };
        AppendPair(parts, {Sweep(muscle.course, {size, towards, 60, 24}), Tissue::Muscle, muscle.id});
    }
    // Cells finer than 0.2 aren't used for this sheet: 0.1 becomes 0.2, while 0.5 stays. The box
    // starts just across the midline, at -0.2, and must reach past the shoulder point at 15.4.
    Mesh trapezius = Polygonise(Trapezius, {{-0.2f, 117, -14.5f}, {17, 157.5f, -1}}, max(cell, 0.2f), 2.0f);
    // Has to come before AppendPair, which gets a copy of the mesh; polishing later would leave
    // the parts as they were.
    trapezius.Polish(4);
    AppendPair(parts, {trapezius, Tissue::Muscle, "03320050"});
    const auto diaphragm = [](vec3 p) {
        // The absolute distance less 0.22 turns the solid into a shell 0.44 thick, half of it on
        // either side of the surface. The second term is negative above 115.5, so the overlap
        // keeps only the dome and drops the rest of the ellipsoid. At (0, 124.8, 1), 0.1 above the
        // top, the shell gives -0.12, which is inside the muscle.
        return Overlap(std::abs(BelowDiaphragm(p)) - 0.22f, 115.5f - p.y, 0.3f);
    };
    // The box begins 1 below the cut at 115.5 and ends above the shell's top at about 124.9, so
    // the surface closes within it.
    Mesh dome = Polygonise(diaphragm, {{-14, 114.5f, -9}, {14, 126, 11}}, max(cell, 0.2f), 2.0f);
    dome.Polish(2);
    // It spans the midline and is modelled whole, so it is added once and not as a pair.
    parts.push_back({dome, Tissue::Muscle, "03330010"});
    return parts;
}

} // namespace Drawing
