#pragma once

#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// Where something is that the search doesn't list: a region of a part's maps, or a regional view.
struct Elsewhere {
    std::string text;         // "Greater trochanter: Right femur › Landmarks"
    std::string partId, view; // one of them
};

/// From a name or words of it, in any order; regions of parts first.
std::vector<Elsewhere> PlacesOfName(const std::string& words);

} // namespace Brantor::Anatomy
