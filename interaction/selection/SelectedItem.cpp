/*
 * Turns the id of the single selected part into the path of items that leads to it, and tells
 * followers through two events. Refresh drops the old path and fires OnGone before it looks
 * anything up, so a part without a record or a path leaves them with an empty one. PathWithPart
 * works on what the last Refresh kept.
 */
#include "interaction/selection/SelectedItem.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/ItemIds.h"
#include "anatomy/ListedIds.h"
#include "interaction/parts/PartToolsManager.h"

namespace Brantor::Anatomy {

void SelectedItem::Refresh() {
    PathIds.clear();
    OnGone();
    const Engine::Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    const Engine::Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    if (!selection || SelectionController::s_MultiSelectionEnabled() ||
        !data->_partInfos.contains(selection->_SelectedPartId()))
        return;
    _itemId = ItemIdOf(selection->_SelectedPartId());
    const ChildrenDataIdsList* row = data->DataIdChildrenDict.Find(_itemId);
    std::vector<std::string> path =
        row ? SelectionPath(data->DataChildOrder[std::size_t(row->index)]) : std::vector<std::string>();
    if (path.empty())
        return;
    PathIds = std::move(path);
    OnShown();
}

std::vector<std::string> SelectedItem::PathWithPart() const {
    std::vector<std::string> ids;
    for (const std::string& id : PathIds) {
        if (!IsListed(ids, PartIdOf(id)))
            ids.push_back(PartIdOf(id));
    }
    // The selected part closes the list, unless an item of the path already stands for it.
    if (!IsListed(ids, PartIdOf(_itemId)))
        ids.push_back(PartIdOf(_itemId));
    return ids;
}

} // namespace Brantor::Anatomy
