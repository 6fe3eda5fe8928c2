#pragma once

#include "engine/Math.h"
#include "engine/drawing/Mesh.h"

#include <vector>

namespace Content {

/// Where a region lies on a part. Lengths are shares of the part's longest side.
struct RegionPlace {
    // Its middle, or the ends of the line along which it lies, in the part's own space.
    Engine::Vector3 from{0}, to{0};
    float reach = 0;           // how far it goes beyond them before others
    Engine::Vector3 facing{0}; // the side of the part on which it lies; 0 for all around
};

/// A region of one or several places. Without a place it has all that no other one reaches.
struct CutRegion {
    std::vector<RegionPlace> places;
    /// Such a rest also runs between the others, as a line of this width.
    float gap = 0;
};

Engine::Vector3 NearestOnLine(const Engine::Vector3& point, const Engine::Vector3& from,
                              const Engine::Vector3& to);

/// A mesh for each region, null where nothing of it is left. Their borders run smoothly through the mesh's
/// triangles.
std::vector<Engine::MeshRef> CutIntoRegions(const Engine::Mesh& mesh, const std::vector<CutRegion>& regions);

} // namespace Content
