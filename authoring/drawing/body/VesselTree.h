#pragma once

#include "authoring/drawing/body/Part.h"

#include <span>

namespace Drawing {

enum class Sides { One, Both };

/// What runs through openings or along furrows of bones is drawn to fit there; all others keep out of them.
enum class Bones { Beside, Through };

/// A vessel or nerve with its branches.
struct VesselTree {
    std::string id;
    Tissue tissue;
    Sides sides;
    std::vector<Curve> branches;
    float exactness = 1;        // more where one looks from near
    std::vector<Curve> nodes{}; // they lie on the branches
    Bones bones = Bones::Beside;
    std::vector<Curve> stumps{}; // of vessels that end in these branches; they are cut where they start
};

/// Where its course, drawn roughly, really runs: below the skin, and beside bones.
Curve InItsRoom(const Curve& drawn, Bones bones);

/// What begins near a vessel drawn before it grows out of that one. What would come out of the skin is moved
/// below it. `courses` gets those of all branches. `fromWalls` is the distance to the middle of the walls of
/// hollow trunks, less than 0 within: there one may look, so that branches begin in the wall.
Parts MakeTrees(std::span<const VesselTree> trees, std::vector<Curve>* courses = nullptr,
                float (*fromWalls)(vec3) = nullptr);

} // namespace Drawing
