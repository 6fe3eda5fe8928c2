#pragma once

#include "authoring/drawing/body/VesselTree.h"

namespace Drawing {

/// It thins out evenly on its way.
struct ThinningBranch {
    float startRadius, endRadius;
    std::vector<vec3> places;
};

/// Of the left side or the middle, in the body's space. Its first branch is the trunk. Places outside the
/// skin are pulled below it, so that what lies there can be told roughly.
struct Vessel {
    const char* id;
    Sides sides;
    std::vector<ThinningBranch> branches;
    Bones bones = Bones::Beside;
};

/// A course that ends as its fellow of the other side does: `end` is told for the left side.
std::vector<vec3> WithEnd(std::vector<vec3> course, std::span<const vec3> end, bool isOnRight);

/// Arteries.
std::span<const Vessel> HeadArteries();
std::span<const Vessel> BrainArteries();
std::span<const Vessel> MeningealArteries();
std::span<const Vessel> ChestArteries();
std::span<const Vessel> BellyArteries();
std::span<const Vessel> PelvisArteries();
std::span<const Vessel> ArmArteries();
std::span<const Vessel> LegArteries();

/// Veins.
std::span<const Vessel> DuralSinuses();
std::span<const Vessel> HeadVeins();
std::span<const Vessel> ChestVeins();
std::span<const Vessel> BellyVeins();
std::span<const Vessel> ArmVeins();
std::span<const Vessel> LegVeins();

/// Nerves.
std::span<const Vessel> Plexuses();
std::span<const Vessel> ArmNerves();
std::span<const Vessel> LegNerves();

/// They connect the lymph nodes.
std::span<const Vessel> LymphVessels();

std::vector<VesselTree> TreesOf(std::span<const Vessel> table, Tissue tissue);

/// For organs that have a groove for it.
Curve TrunkOf(std::span<const Vessel> table, std::string_view id);

/// As above, but nothing lies nearer than `depth` to the outer face of the braincase.
std::vector<VesselTree> TreesInSkull(std::span<const Vessel> table, Tissue tissue, float depth);

/// Lays what would run through lungs, heart or belly upon them: it belongs to the walls between.
void KeepBesideOrgans(VesselTree& tree);

} // namespace Drawing
