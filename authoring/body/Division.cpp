/*
 * Gathers a part's listed rows into regions, each with all its places, and lets landmarks of a
 * certain body replace those places. Both vectors of a Division run in parallel: the same index
 * means the same region, so they must grow together.
 */
#include "authoring/body/Division.h"

#include <algorithm>

using namespace Engine;

namespace Content {

Division Divide(const std::vector<BodyRegion>& listed, const Box& extent) {
    constexpr float Gap = 0.004f; // around what has no name
    const auto inPart = [&](const Vector3& share) { return extent.low + share * extent.Size(); };
    Division division;
    for (const BodyRegion& place : listed) {
        const auto found = std::ranges::find_if(division.regions, [&](const BodyRegion& region) {
            // Rows without an id belong together by their names.
            return region.id == place.id && (!place.id.empty() || region.name == place.name);
        });
        const std::size_t region = std::size_t(found - division.regions.begin());
        if (region == division.regions.size()) {
            division.regions.push_back(place);
            division.places.push_back({{}, place.id.starts_with("LN") ? Gap : 0});
        }
        // A negative x means no place: the region stays, with none. A negative `to.x` makes the
        // place a point.
        if (place.at.x >= 0)
            division.places[region].places.push_back(
                {inPart(place.at), inPart(place.to.x < 0 ? place.at : place.to), place.reach, place.facing});
    }
    return division;
}

void GoToLandmarks(Division& division, const std::string& partId, const std::vector<Landmark>& landmarks,
                   const Box& extent) {
    const Vector3 size = extent.Size();
    const float longest = std::max({size.x, size.y, size.z});
    for (std::size_t i = 0; i < division.regions.size(); ++i) {
        std::vector<RegionPlace> places;
        for (const Landmark& landmark : landmarks) {
            // The ends stay in metres, but the reach becomes a share of the longest side: 0.01 on
            // a part of 0.4 gives 0.025.
            if (landmark.part == partId && landmark.region == division.regions[i].name)
                places.push_back({landmark.from, landmark.to, landmark.reach / longest, landmark.facing});
        }
        // Without a landmark, the listed places hold.
        if (!places.empty())
            division.places[i].places = std::move(places);
    }
}

} // namespace Content
