/*
 * Shows the selected parts alone and later brings the others back. Isolate stores the view, then
 * HideOthers hides the rest and focuses on a part; ending restores the view and calls ShowHidden.
 * The list of hidden ids links the two halves.
 */
#include "interaction/IsolateController.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModuleManager.h"
#include "core/app/AppManager.h"
#include "interaction/IFocusable.h"
#include "interaction/PartToolsManager.h"

#include <utility>

using namespace Engine;

namespace Brantor::Anatomy {

void IsolateController::Isolate(bool value) {
    if (value == _isIsolating)
        return;
    const Handle<AnatomyModuleManager> module = AnatomyModuleManager::Instance();
    const bool movesCamera = module && !AppManager::Instance()->_IsVR();
    if (value) {
        // With nothing selected the state stays off, so a later call can still begin.
        if (!PartToolsManager::s_SelectionController()->AreAnyPartsSelected())
            return;
        // Has to come before HideOthers, whose focus call moves the camera.
        if (movesCamera)
            module->CacheModelHolderAndCameraPos();
        _isIsolating = true;
        return HideOthers();
    }
    _isIsolating = false;
    if (movesCamera)
        module->ApplyModelHolderAndCameraPos();
    ShowHidden();
}

void IsolateController::HideOthers() {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    std::vector<std::string> kept = selection->_SelectedPartsIds();
    // In single selection a sub-part stands for its parent: if a sub-part is selected, the
    // parent's id is the one kept.
    if (!SelectionController::s_MultiSelectionEnabled()) {
        const auto subpart = data->_subPartInfos.find(selection->_SelectedPartId());
        kept = {subpart == data->_subPartInfos.end() ? selection->_SelectedPartId()
                                                     : subpart->second._ParentPartId};
    }
    Handle<SceneObject> focus;
    for (const auto& [id, part] : data->_SpawnedParts) {
        if (std::ranges::find(kept, id) != kept.end()) {
            // With several parts kept, the last one met in the loop gets the focus.
            focus = part->_PartObject;
        } else if (part->_PartObject && part->_PartObject->IsSwitchedOn()) {
            // Only parts that were switched on are noted, so those hidden earlier by other means
            // stay hidden afterwards.
            part->HidePart();
            _hidden.push_back(id);
            OnItemHide(*part);
        }
    }
    if (const Handle<IFocusable> part = GetFrom<IFocusable>(focus))
        part->ToggleFocus(true);
}

void IsolateController::ShowHidden() {
    const auto& spawned = AnatomyDataManager::Instance()->_SpawnedParts;
    // The list is emptied before the first part is shown. Ids that are no longer spawned are
    // skipped.
    for (const std::string& id : std::exchange(_hidden, {})) {
        const Handle<PartState>* part = spawned.Find(id);
        if (!part)
            continue;
        (*part)->Reinitialize();
        OnItemUnHide(**part);
    }
}

} // namespace Brantor::Anatomy
