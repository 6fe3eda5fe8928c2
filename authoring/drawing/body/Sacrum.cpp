/*
 * Describes the sacrum as a distance that is negative inside the bone, built by blending simple
 * shapes together and then carving hollows out of them. BodiesAndWings gives the main mass, and
 * Sacrum trims it at the hip joint, adds arches, crests and joint processes, and cuts the
 * openings, the canal and the hip bone's place. Most details are given for the left half only and
 * reached through OnLeft. One list of openings serves the carving, the landmarks and the shade, so
 * these stay in agreement. Tables and sampled shapes are built on first use and then kept.
 */
#include "authoring/drawing/body/Sacrum.h"

#include "authoring/drawing/body/HipBone.h"
#include "authoring/drawing/body/Spine.h"
#include "authoring/drawing/body/Vertebra.h"
#include "authoring/drawing/shapes/Curve.h"
#include "authoring/drawing/shapes/Sampled.h"
#include "authoring/drawing/shapes/Sheet.h"
#include "authoring/drawing/shapes/Strand.h"

#include <array>

namespace Drawing {

namespace {

// Base and Tilt define the frame of the upper face: BodiesAndWings turns places into it and
// OnFaceOfSacrum turns them back, so both must use the same values.
constexpr vec3 Base(0, 99.45f, -1.95f); // the middle of the face that carries the spine
constexpr float Tilt = 30;              // of that face, to the front

constexpr vec2 HalfFace(2.55f, 1.80f);

constexpr int Openings = 4;                 // of each side, for the nerves
constexpr vec3 BeforeOpenings[Openings] = { // on the hollow front
    {1.80f, 97.2f, -4.0f},
    {1.62f, 95.8f, -5.9f},
    {1.42f, 94.5f, -7.2f},
    {1.20f, 93.4f, -7.7f}};

/// The ends of the lines in which the bodies have grown together, between the openings.
const std::array<vec3, Openings>& Seams() {
    // Each end starts at 0.55 of an opening's distance from the middle and 0.5 before it, then is
    // moved onto the surface. The first starts from (0.99, 97.2, -3.5).
    static const auto seams = [] {
        std::array<vec3, Openings> ends;
        for (int i = 0; i < Openings; ++i)
            ends[std::size_t(i)] =
                Onto(BodiesAndWings, BeforeOpenings[i] * vec3(0.55f, 1, 1) + vec3(0, 0, 0.5f), 0);
        return ends;
    }();
    return seams;
}

const Curve MiddleCrest{{{0, 99.4f, -6.6f, 0.34f},
                         {0, 98.2f, -7.7f, 0.48f},
                         {0, 97.3f, -8.2f, 0.34f},
                         {0, 96.4f, -9.2f, 0.46f},
                         {0, 95.7f, -9.3f, 0.32f},
                         {0, 95.1f, -9.9f, 0.40f},
                         {0, 94.5f, -9.8f, 0.26f}}};

/// What is left of the spinous, joint and transverse processes.
float Crests(vec3 p) {
    static const Curve beside{{{1.55f, 98.2f, -6.5f, 0.28f},
                               {1.45f, 96.5f, -8.0f, 0.26f},
                               {1.20f, 95.1f, -9.2f, 0.24f},
                               {0.85f, 93.6f, -9.5f, 0.24f},
                               {0.70f, 92.6f, -9.3f, 0.22f}}};
    static const Curve outer{{{3.6f, 98.2f, -6.0f, 0.50f},
                              {3.3f, 96.8f, -7.4f, 0.42f},
                              {2.9f, 95.5f, -8.5f, 0.36f},
                              {2.2f, 94.1f, -9.1f, 0.30f},
                              {1.6f, 93.1f, -9.1f, 0.24f}}};
    // The middle crest is measured from p itself, as it lies at x = 0; the two rows beside it
    // exist once and are mirrored.
    const vec3 left = OnLeft(p);
    return Join(Around(p, MiddleCrest, 18), min(Around(left, beside, 12), Around(left, outer, 12)), 0.2f);
}

/// The arches have grown together, too.
float Back(vec3 left) {
    static const Strand plate({{{1.9f, 98.6f, -6.1f}, {0.2f, 0.45f, -1}, 1.55f, 0.55f},
                               {{1.8f, 96.8f, -7.5f}, {0.2f, 0.40f, -1}, 1.50f, 0.55f},
                               {{1.6f, 95.3f, -8.6f}, {0.2f, 0.25f, -1}, 1.30f, 0.45f},
                               {{1.3f, 93.9f, -9.1f}, {0.2f, 0.05f, -1}, 1.00f, 0.35f},
                               {{1.0f, 92.9f, -9.1f}, {0.2f, -0.1f, -1}, 0.60f, 0.25f}});
    return plate.NearestTo(left).distance;
}

/// For the last nerves; open behind, near the tip.
const Curve Canal{{{0, 101.6f, -3.7f, 1.05f},
                   {0, 99.8f, -4.9f, 0.95f},
                   {0, 97.7f, -6.4f, 0.72f},
                   {0, 95.9f, -8.1f, 0.52f},
                   {0, 94.3f, -9.25f, 0.42f},
                   {0, 92.9f, -9.8f, 0.40f}}};

/// A pit from which a branch of a nerve comes, on the left. Its mouth lies before the bone.
struct Opening {
    vec3 mouth, ground;
    float start, end; // how wide it is
    // It also tells the kinds apart: a zero gutter marks an opening on the back, so a front one
    // must never have zero here.
    vec3 gutter{0};   // the way that the nerve has pressed into the bone
};

const std::vector<Opening>& OpeningsOfSacrum() {
    static const std::vector<Opening> all = [] {
        std::vector<Opening> pits;
        for (int i = 0; i < Openings; ++i) {
            // Lower pits are narrower and less deep, as the bone thins towards the tip: size falls
            // from 0.50 to 0.35, and shallower grows from 0 to 0.45.
            const float size = 0.50f - 0.05f * float(i), shallower = 0.15f * float(i);
            const vec3 front = BeforeOpenings[i],
                       back = front + vec3(0.7f - 0.1f * float(i), -0.4f, -3.4f + 0.45f * float(i));
            // The first front pit runs from (1.9, 97.2, -3.4) to (1.3, 97.7, -5.3), inwards and
            // slightly up, and narrows from 0.55 to 0.40.
            pits.push_back({front + vec3(0.1f, 0, 0.6f), front + vec3(-0.5f, 0.5f, shallower - 1.3f),
                            size * 1.1f, size * 0.8f, vec3(3.8f, -0.6f, 1.2f) * size});
            // Here the mouth lies behind the bone and the ground farther forward; for the first, z
            // goes from -9.4 to -6.4.
            pits.push_back({back - vec3(0, 0.4f, 2), back + vec3(-0.5f, 0.3f, 1 - shallower), 0.36f, 0.32f});
        }
        return pits;
    }();
    return all;
}

/// The joints with the lowest vertebra.
float UpperProcesses(vec3 left) {
    static const FacetJoint joint = LowestFacetJoint();
    // The shield's centre lies 0.45 behind the joint's middle, against the direction in which the
    // joint faces.
    const vec3 shield = left - joint.middle + joint.facing * 0.45f;
    const float process =
        Join(Rod(left, {2.3f, 98.4f, -5.2f}, joint.middle - joint.facing * 0.5f, 0.85f, 0.50f),
             Ellipsoid(shield, {0.72f, 0.85f, 0.60f}), 0.4f);
    // Cuts the process flat 0.02 short of the joint's plane, so that it does not touch the
    // vertebra's process.
    return Overlap(process, dot(left - joint.middle, joint.facing) + 0.02f, 0.08f);
}

} // namespace

// The span refers to a constant table and so stays valid as long as the program runs.
std::span<const vec3> OpeningsBeforeSacrum() { return BeforeOpenings; }

// Joins a bent plate, laid through seven cross lines from top to bottom, with a short slanting
// drum for the uppermost body. It is not trimmed at the hip bones; Sacrum does that.
float BodiesAndWings(vec3 p) {
    static const Sheet plate = [] {
        constexpr struct {
            vec2 place; // up, to the front
            float body, width;
            vec2 side; // from the middle's place
            float mass;
        } levels[] = {{{99.0f, -3.7f}, 0.90f, 6.9f, {0.7f, -1.6f}, 0.85f},
                      {{97.9f, -4.3f}, 1.15f, 6.8f, {0.6f, -0.5f}, 1.35f},
                      {{96.7f, -5.8f}, 1.00f, 6.2f, {0.3f, 0.6f}, 1.25f},
                      {{95.6f, -7.2f}, 0.90f, 4.6f, {0.1f, -0.2f}, 0.85f},
                      {{94.4f, -8.2f}, 0.72f, 3.3f, {-0.1f, -0.5f}, 0.55f},
                      {{93.2f, -8.6f}, 0.58f, 2.4f, {-0.1f, -0.6f}, 0.40f},
                      {{92.4f, -8.5f}, 0.42f, 0.9f, {-0.1f, -0.3f}, 0.34f}};
        std::vector<Curve> lines;
        for (const auto& [place, body, width, side, mass] : levels) {
            Curve line;
            for (const float share : {-1.0f, -0.68f, -0.36f, 0.0f, 0.36f, 0.68f, 1.0f}) {
                const float aside = std::abs(share);
                // The wings' upper face slopes to the hip bones.
                const vec2 slope(-0.9f * smoothstep(96.0f, 99.0f, place.x) * smoothstep(0.4f, 1.0f, aside),
                                 0);
                // In these pairs x is height and y is depth. At the top line's end, height is 99.0
                // + 0.7 - 0.9 = 98.8 and depth is -3.7 - 1.6 = -5.3.
                const vec2 at = place + side * smoothstep(0.1f, 0.8f, aside) + slope;
                // The first factor thins the plate between the body and the side mass; the second
                // thickens the wings' outer parts, by up to 42 percent, and fades out at height
                // 95.5.
                const float between = 1 - 0.12f * Hill(aside, 0.36f, 0.15f),
                            broader = 1 + 0.42f * smoothstep(95.5f, 98.0f, place.x) *
                                              smoothstep(0.5f, 0.95f, aside);
                line.points.push_back({share * width, at.x, at.y,
                                       mix(body, mass, smoothstep(0.2f, 0.7f, aside)) * between * broader});
            }
            lines.push_back(line);
        }
        return Sheet(lines, 20, 24);
    }();
    float bone = plate.Distance(p);
    const vec3 onBase = TurnX(p - Base, -Tilt);       // the promontory is its front edge
    const float depth = clamp(-onBase.y, 0.0f, 2.6f); // it slopes back from there
    // Adding 0.72 of the depth shifts the ellipse back as it goes down, by about 1.87 at the lower
    // end.
    const vec2 inBody = vec2(onBase.x, onBase.z + 0.72f * depth) / HalfFace;
    // The drum also tapers, to about 0.79 of its half size at depth 2.6. The factor 1.6 turns
    // shares of that size roughly back into a length.
    const float around = (length(inBody) - 1 + 0.08f * depth) * 1.6f;
    return Join(bone, Plate(around, std::abs(onBase.y + 1.3f) - 1.3f, 0.14f), 1.1f);
}

float Sacrum(vec3 p) {
    // Sampled over a box around the left half only, so it must be asked with a mirrored place.
    // HipBone must not call Sacrum, or this first-time setup would enter itself.
    static const Sampled hip(HipBone, {{2.5f, 88, -11}, {8, 103, 0}}, 0.25f);
    const vec3 left = OnLeft(p);
    float bone = Overlap(BodiesAndWings(p), BeyondSacrum(left) + 0.02f, 0.18f);
    // Shrinking x to 0.8 makes the canal 1.25 times as wide as it is deep. The roof is the same
    // tube, 0.42 thicker and kept between heights 94.1 and 99.4, so below that nothing closes it
    // behind.
    const float canal = Around(p * vec3(0.8f, 1, 1), Canal, 14),
                roof = Overlap(canal - 0.42f, max(p.y - 99.4f, 94.1f - p.y), 0.2f);
    bone = Join(Join(Join(bone, Back(left), 0.6f), roof, 0.6f), Crests(p), 0.5f);
    bone = Join(bone, UpperProcesses(left), 0.35f);
    for (const vec3& seam : Seams())
        bone = Join(bone, Rod(left, {0, seam.y, seam.z}, seam, 0.15f), 0.3f);
    for (const Opening& opening : OpeningsOfSacrum()) {
        const vec3 edge = opening.mouth - vec3(0.1f, 0, 0.3f);
        // The gutter starts slightly inwards and behind the mouth, so that it runs into the pit;
        // for the first it leads 1.9 outwards and narrows from 0.55 to 0.33.
        if (opening.gutter != vec3(0)) // of a nerve's front branch
            bone = Carve(bone, Rod(left, edge, edge + opening.gutter, opening.start, 0.6f * opening.start),
                         0.35f);
        bone = Carve(bone, Rod(left, opening.mouth, opening.ground, opening.start, opening.end), 0.2f);
    }
    // Carved after all the joins, since the roof and the plate of the arches would otherwise fill
    // the canal.
    bone = Carve(bone, canal, 0.15f);
    // Removes whatever lies within 0.02 of the hip bone, so a thin gap remains.
    return Carve(bone, hip.Distance(left) - 0.02f, 0.06f); // the joint with the hip bone
}

// The rim added to each opening's radius lets a landmark take in the edge of the bone around it,
// not just the hollow.
std::vector<Landmark> LandmarksOfSacrum() {
    constexpr float Rim = 0.12f;
    std::vector<Landmark> landmarks = Along(MiddleCrest, 0, 6, "Median sacral crest", 0.38f, {0, 0.3f, -1});
    for (const Opening& opening : OpeningsOfSacrum()) {
        const bool isInFront = opening.gutter != vec3(0);
        landmarks.push_back({isInFront ? "Anterior sacral foramina" : "Posterior sacral foramina",
                             opening.mouth, opening.ground, opening.start + Rim});
    }
    return landmarks;
}

float ShadeOfSacrum(vec3 p) {
    float shade = 0;
    for (const Opening& opening : OpeningsOfSacrum()) {
        const vec3 way = OnLeft(p) - opening.mouth, axis = opening.ground - opening.mouth;
        // This is 0 at the mouth and 1 at the ground. Shade begins at 0.35, is full from 0.7 to
        // 1.1 and gone at 1.25, so a place on the axis at 0.525 gets half.
        const float along = dot(way, axis) / dot(axis, axis);
        const float beside = length(way - axis * along) - opening.start;
        // The darkest opening counts; shades are not added, so the result stays within 0 to 1.
        shade = max(shade, smoothstep(0.12f, 0.0f, beside) * smoothstep(0.35f, 0.7f, along) *
                               smoothstep(1.25f, 1.1f, along));
    }
    return shade;
}

// Share (0, 0) at height 0 is Base itself, and (1, 0) is the left edge, 2.55 from the middle.
// Height is measured at right angles to the tilted face, not straight up.
vec3 OnFaceOfSacrum(vec2 share, float height) {
    return Base + TurnX({HalfFace.x * share.x, height, HalfFace.y * share.y}, Tilt);
}

} // namespace Drawing
