/*
 * Searches a list from the front; removal takes out one match, keeps the order of the rest and
 * ignores an absent id.
 */
#pragma once

#include <algorithm>
#include <string>
#include <vector>

namespace Brantor::Anatomy {

inline bool IsListed(const std::vector<std::string>& ids, const std::string& id) {
    return std::ranges::find(ids, id) != ids.end();
}

inline void RemoveFirst(std::vector<std::string>& ids, const std::string& id) {
    const auto found = std::ranges::find(ids, id);
    if (found != ids.end())
        ids.erase(found);
}

} // namespace Brantor::Anatomy
