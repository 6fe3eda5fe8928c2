/*
 * Walks from the groups of a name down to their parts and fills both lists in step. The descent
 * goes by name, so a child group also brings in other groups that share its name. Visited ids are
 * kept between calls, which ends cycles and keeps a group from being walked twice.
 */
#include "anatomy/GroupParts.h"

#include "anatomy/ItemIds.h"
#include "anatomy/ListedIds.h"

namespace Brantor::Anatomy {

std::string GroupParts::IdInModel(const PartInfo& part) const {
    if (part._Gender == Gender::SHARED || part._Gender == _gender)
        return part._Id;
    // A shared model takes no part of either sex, so a male part gives nothing there, while in a
    // female model it gives its counterpart's id.
    return _gender == Gender::SHARED ? "" : part._OppositeGenderId;
}

void GroupParts::Collect(const std::string& groupName, std::vector<std::string>& names,
                         std::vector<std::string>& ids) {
    for (const auto& [groupId, group] : _rows) {
        if (group.dataname != groupName || group.childrenids.empty() || !_visited.insert(groupId).second)
            continue;
        for (const std::string& child : group.childrenids) {
            const PartInfo* part = _parts.Find(PartIdOf(child));
            if (!part) {
                if (const ChildrenDataIdsList* below = _rows.Find(child))
                    Collect(below->dataname, names, ids);
                continue;
            }
            const std::string id = IdInModel(*part);
            const ChildrenDataIdsList* row = _rows.Find(ItemIdOf(id));
            if (!row || IsListed(names, row->dataname))
                continue;
            names.push_back(row->dataname);
            ids.push_back(id);
        }
    }
}

} // namespace Brantor::Anatomy
