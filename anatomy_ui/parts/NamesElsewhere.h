#pragma once

#include <string>

namespace Brantor::Anatomy {

/// Where something is that the search doesn't list: a region of a part's maps, or a regional view. From a
/// name or words of it, in any order: "Greater trochanter: Right femur › Landmarks". Empty for what nobody
/// knows.
std::string PlaceOfName(const std::string& words);

} // namespace Brantor::Anatomy
