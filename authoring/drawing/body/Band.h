#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// Fibres from one bone to another: a ligament, or a membrane. It spreads where it holds on to them, and its
/// edges are round.
struct Band {
    /// About where it runs: `across` from its one edge to the other, `along` its fibres from bone to bone.
    std::function<vec3(float across, float along)> course;
    Shape bones; // on which it ends
    Shape bed;   // what it lies on meanwhile; without this, the bones
    float thickness = 0.2f;
    float spread = 0.3f; // how much wider its ends are
    /// Which part of its thickness it has there; without this, all of it.
    std::function<float(float across, float along)> fullness = nullptr;
    float deep = 0;      // where it runs no higher above what it lies on, its lower face reaches down to that
    bool isEven = false; // a plane with parallel fibres
    int acrossPieces = 6, alongPieces = 20;
};

Part MakeBand(std::string id, const Band& band);

} // namespace Drawing
