#pragma once

#include "engine/Math.h"
#include "engine/Result.h"

#include <filesystem>
#include <string>
#include <vector>

namespace Content {

/// Where a body has what the maps of a part name: a hole, a notch, a bump. This holds over the place that
/// `content/data/BodyRegions.xml` has for all bodies.
struct Landmark {
    std::string part, region; // the part's id, and the region's name
    /// The ends of the line along which it lies, in the body, and how far it goes beyond that, in metres.
    Engine::Vector3 from{0}, to{0};
    float reach = 0;
    Engine::Vector3 facing{0}; // where its surface looks to; 0 for all around
};

/// A table with these columns. Places are those of the meshes, as "0.01 1.55 0.06". Without the file there
/// are none.
Engine::Result<std::vector<Landmark>> ReadLandmarks(const std::filesystem::path& file);

} // namespace Content
