#pragma once

#include "authoring/body/BodyRegions.h"
#include "authoring/body/RegionCut.h"

#include <string>
#include <vector>

namespace Content {

/// The regions of a part, each once, and all places that each has in the body.
struct Division {
    std::vector<BodyRegion> regions;
    std::vector<CutRegion> places;
};

/// With the places that the list tells for a part of this extent.
Division Divide(const std::vector<BodyRegion>& listed, const Engine::Box& extent);

/// Regions that the body has as landmarks lie there, and no longer where the list has them.
void GoToLandmarks(Division& division, const std::string& partId, const std::vector<Landmark>& landmarks,
                   const Engine::Box& extent);

} // namespace Content
