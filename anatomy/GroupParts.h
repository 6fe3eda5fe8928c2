#pragma once

#include "anatomy/BodyRecords.h"
#include "anatomy/ItemTable.h"
#include "engine/OrderedMap.h"

#include <string>
#include <unordered_set>
#include <vector>

namespace Brantor::Anatomy {

/// Finds the parts below the groups of one name, as a model of this sex has them: a part of the other sex
/// stands for its counterpart, if it has one. Each name is listed once.
class GroupParts {
public:
    using Rows = Engine::OrderedMap<std::string, ChildrenDataIdsList>;
    using Parts = Engine::OrderedMap<std::string, PartInfo>;

    GroupParts(const Rows& rows, const Parts& parts, Gender gender)
        : _rows(rows), _parts(parts), _gender(gender) {}

    /// Adds to both lists, which are parallel.
    void Collect(const std::string& groupName, std::vector<std::string>& names,
                 std::vector<std::string>& ids);

private:
    /// Empty for none.
    std::string IdInModel(const PartInfo& part) const;

    const Rows& _rows;
    const Parts& _parts;
    Gender _gender;
    std::unordered_set<std::string> _visited; // groups, by their ids
};

} // namespace Brantor::Anatomy
