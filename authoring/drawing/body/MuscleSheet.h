#pragma once

#include "authoring/drawing/shapes/Polygoniser.h"
#include "authoring/drawing/shapes/Sheet.h"

namespace Drawing {

/// A thin muscle that follows what is below it. Both shares run from 0 to 1.
struct MuscleSheet {
    /// About where it runs: `across` from its one edge to the other, `along` its fibres.
    std::function<vec3(float across, float along)> course;
    float thickness = 0.2f;
    bool isRing = false; // the fibres end where they begin
    /// The share of its length at the far end that runs free, without touching what is below.
    float free = 0;
    float overBones = 0;   // so high it begins over them; 0: it begins anywhere
    float beforeTips = 0;  // so far before the tips of the spinous processes it begins, on their sides
    float descent = 2.8f;  // the length on which it comes down to them
    float edge = 5;        // 2 is as round as a lens, more is flat with a steep edge
    float ends = 8;        // the same, along the fibres
    float thickest = 0.5f; // where, from edge to edge
    /// Which part of its thickness it has there; without this, all of it.
    std::function<float(float across, float along)> fullness = nullptr;
    int acrossPieces = 8, alongPieces = 20;
    int roomAcross = 4, roomAlong = 10; // pieces of what others lie on
};

/// Through lines of fibres, the first and the last one being the edges.
std::function<vec3(float across, float along)> Through(std::vector<std::vector<vec3>> lines);

struct LaidMuscle {
    Mesh mesh;
    Sheet room;                // what others may lie on
    std::vector<vec2> places;  // of the mesh's points, across and along
    std::vector<float> fibres; // as of a part
};

/// Towards its edges and ends it thins out and sinks into what is below.
LaidMuscle LayOn(const Shape& bed, const MuscleSheet& sheet);

} // namespace Drawing
