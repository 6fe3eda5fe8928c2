#pragma once

#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// Shows groups of the body alone and selects all their parts. Groups go by their names in the table.
class GroupSelection {
public:
    /// Adds the parts below the group, with their names. Both lists are parallel.
    static void ShowTheSelectedObjectList(const std::string& name, std::vector<std::string>& childrennames,
                                          std::vector<std::string>& ids);
    /// Shows and selects exactly those.
    static void DisplaySelectedGroupNames(const std::string& name, std::vector<std::string>& childrennames,
                                          std::vector<std::string>& ids);
    static void DisplaySelectedParts(const std::vector<std::string>& ids);
};

} // namespace Brantor::Anatomy
