/*
 * Reduces the model to chosen parts and selects them. DisplaySelectedGroupNames collects the parts
 * of a group and passes them to DisplaySelectedParts, which removes the others, selects what is
 * there and has RegionalManager fetch the rest. The fetched ones are selected in a callback, and
 * only if multi-selection is still on by then.
 */
#include "interaction/selection/GroupSelection.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/GroupParts.h"
#include "anatomy/RegionalManager.h"
#include "anatomy/SystemsManager.h"
#include "interaction/camera/ModelView.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/selection/SelectionController.h"

#include <unordered_set>

using namespace Engine;

namespace Brantor::Anatomy {

using Ids = std::vector<std::string>;

namespace {

void Select(const Ids& ids) {
    for (const std::string& id : ids)
        SelectionController::Select(id);
}

} // namespace

void GroupSelection::ShowTheSelectedObjectList(const std::string& name, Ids& childrennames, Ids& ids) {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    GroupParts(data->DataIdChildrenDict, data->_partInfos, SystemsManager::Instance()->SystemGender())
        .Collect(name, childrennames, ids);
}

void GroupSelection::DisplaySelectedGroupNames(const std::string& name, Ids& childrennames, Ids& ids) {
    // Collecting only adds to the lists, so old entries would be shown too.
    childrennames.clear();
    ids.clear();
    ShowTheSelectedObjectList(name, childrennames, ids);
    DisplaySelectedParts(ids);
}

void GroupSelection::DisplaySelectedParts(const Ids& ids) {
    PartToolsManager::s_Instance()->ToggleMultiSelection(true);
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    const Ids shown = data->ShownParts();
    if (shown.empty())
        return;
    const std::unordered_set<std::string> wanted(ids.begin(), ids.end());
    Ids unwanted, missing, present;
    for (const std::string& id : shown) {
        if (!wanted.contains(id))
            unwanted.push_back(id);
    }
    data->DespawnParts(std::move(unwanted), true);
    for (const std::string& id : ids) {
        const Handle<PartState> part = data->GetPartState(id);
        if (part)
            part->ShowWhole(); // the user may have hidden it
        (part && part->_PartObject ? present : missing).push_back(id);
    }
    Select(present);
    // The camera is directed once: now if all are there, otherwise in selectRest, after the
    // missing ones have been selected.
    if (missing.empty())
        return ModelView::Instance()->LookAtAll(ids);
    // Copies the lists, because it may run after this method has returned.
    const auto selectRest = [missing, ids] {
        if (!SelectionController::s_MultiSelectionEnabled()) // the user is done with it
            return;
        Select(missing);
        ModelView::Instance()->LookAtAll(ids);
    };
    RegionalManager::Instance()->SpawnRegional(RegionalManager::RegionalMode::MergeOnSystems, missing,
                                               selectRest);
}

} // namespace Brantor::Anatomy
