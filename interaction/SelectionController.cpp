/*
 * Keeps the ids of the selected parts and leaves the visible work to the parts themselves.
 * Selecting goes through a part's ISelectable, and the part then reports to SelectPart, which
 * changes the ids and raises OnSelectionChange. Room messages about parts take the same way in,
 * through FollowRoom. A change of the model's gender needs two stages: ids are kept before it and
 * counterparts are selected after it, through four actions that are set only between Begin and
 * End.
 */
#include "interaction/SelectionController.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyDataUIManager.h"
#include "interaction/IFocusable.h"
#include "interaction/ISelectable.h"
#include "interaction/PartToolsManager.h"
#include "multiuser/bus/AllStateactions.h"
#include "multiuser/bus/NetworkManager.h"

#include <algorithm>
#include <utility>

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

/// Parts may be gone meanwhile.
void ForceDeselect(const Handle<SceneObject>& object) {
    if (const Handle<ISelectable> part = GetFrom<ISelectable>(object))
        part->OnDeselect(true);
}

Handle<SceneObject> SpawnedPart(const std::string& id) {
    return AnatomyDataManager::Instance()->SpawnedObject(id);
}

void Select(const std::string& partId) {
    if (const Handle<ISelectable> part = GetFrom<ISelectable>(SpawnedPart(partId)))
        part->OnSelect();
}

/// Of a part in the scene; subparts are none.
template <class T> Handle<T> ScriptOf(const std::string& id) {
    return Anatomy::ScriptOf<T>(AnatomyDataManager::Instance()->GetPartState(id));
}

// Points into the part table and is null for an id that the table lacks, so callers test it.
const PartInfo* InfoOf(const std::string& partId) {
    return AnatomyDataManager::Instance()->_partInfos.Find(partId);
}

// A shared part fits both genders and therefore never counts as one of the other.
bool IsOfOtherGender(const PartInfo& part, Gender gender) {
    return part._Gender != Gender::SHARED && part._Gender != gender;
}

} // namespace

bool SelectionController::s_MultiSelectionEnabled() {
    const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    return selection && selection->_multiSelection;
}

// The mode decides which store counts: with multi-selection on, only the list is searched, and the
// single id is ignored.
bool SelectionController::IsSelected(const std::string& partId) const {
    return _multiSelection ? std::ranges::find(_selectedpartIds, partId) != _selectedpartIds.end()
                           : _selectedPartId == partId;
}

Handle<SceneObject> SelectionController::_SelectedObject() const { return SpawnedPart(_selectedPartId); }

// Ids without a spawned object are skipped, so the result can be shorter than the list of ids. It
// is a separate vector, so a loop over it is not disturbed when DeselectPart erases ids meanwhile.
std::vector<Handle<SceneObject>> SelectionController::_SelectedObjects() const {
    std::vector<Handle<SceneObject>> objects;
    for (const std::string& id : _selectedpartIds)
        if (const Handle<SceneObject> object = SpawnedPart(id))
            objects.push_back(object);
    return objects;
}

// Selecting an id that is already in the list adds no duplicate, but still makes it the last
// selected one and raises the event again.
void SelectionController::SelectPart(const std::string& partId) {
    if (_multiSelection) {
        if (!IsSelected(partId))
            _selectedpartIds.push_back(partId);
    } else if (_selectedPartId != partId) {
        // Has to come before the new id is stored: the old object is looked up by the old id, and
        // DeselectPart would ignore the old part once the id had changed.
        ForceDeselect(_SelectedObject());
    }
    _selectedPartId = partId;
    OnSelectionChange();
}

void SelectionController::DeselectPart(const std::string& partId) {
    if (_multiSelection) {
        std::erase(_selectedpartIds, partId);
        // The newest of those left takes over. With A, B and C selected, deselecting C makes B the
        // current one, while deselecting A leaves C. After the last one the id is empty.
        _selectedPartId = _selectedpartIds.empty() ? std::string() : _selectedpartIds.back();
    } else if (_selectedPartId == partId) {
        _selectedPartId.clear();
    } else {
        // In single mode a part that isn't the selected one changes nothing, so no event is
        // raised.
        return;
    }
    OnSelectionChange();
}

void SelectionController::DeselectSelectedPart() {
    const Handle<SceneObject> object = _SelectedObject();
    // The part is deselected here only if ShareAction returns true. Without a spawned object
    // nothing is shared either.
    if (object && ShareAction(6400, {{"DeSelectPartID", _selectedPartId}}))
        ForceDeselect(object);
}

void SelectionController::DeselectAllParts() {
    for (const Handle<SceneObject>& object : _SelectedObjects())
        ForceDeselect(object);
}

// Both branches run in the old mode, since the flag changes only at the end. Switching on carries
// a single selected part over as the first entry of the list; switching off deselects everything.
void SelectionController::ToggleMultiSelection(bool value) {
    if (value == _multiSelection)
        return;
    if (value) {
        // A subpart is not carried over into the list. Deselecting it may empty the id, which is
        // why the id is tested afterwards.
        if (AnatomyDataManager::Instance()->_subPartInfos.contains(_selectedPartId))
            DeselectSelectedPart();
        if (!_selectedPartId.empty()) {
            _selectedpartIds = {_selectedPartId};
            AnatomyDataUIManager::Instance()->CreateMultiSelectButton(_selectedPartId);
        }
    } else if (!_selectedpartIds.empty()) {
        AnatomyDataManager::Instance()->DeleteHierarchyDataParts();
        _selectedPartId.clear();
        DeselectAllParts();
        _selectedpartIds.clear(); // also those whose objects have gone
    }
    // Set after the deselecting, so that DeselectPart still erases from the list, and before the
    // event, so that listeners already see the new mode.
    _multiSelection = value;
    OnMultiSelectionSwitched(value);
}

void SelectionController::KeepGenderIds(Gender target, bool isregional) {
    if (!_multiSelection)
        return;
    // A reversed copy, because deselecting may erase from the original during the loop. With A, B
    // and C selected, the counterparts are kept in the order C, B, A.
    const std::vector<std::string> selected(_selectedpartIds.rbegin(), _selectedpartIds.rend());
    for (const std::string& id : selected)
        if (const PartInfo* part = InfoOf(id); part && IsOfOtherGender(*part, target))
            KeepCounterpart(*part);
    // The id comes from KeepGenderId, so KeepSingleSelectionId has to be called first. It is
    // considered only for a regional change with a selection that isn't empty.
    if (const PartInfo* part = InfoOf(genderselectionid);
        isregional && !selected.empty() && part && IsOfOtherGender(*part, target))
        KeepCounterpart(*part);
}

// A counterpart is kept once, even if two parts name the same one or the regional part is also in
// the list. A part without a counterpart is only deselected.
void SelectionController::KeepCounterpart(const PartInfo& part) {
    if (!part._OppositeGenderId.empty() &&
        std::ranges::find(oppositegenderids, part._OppositeGenderId) == oppositegenderids.end())
        oppositegenderids.push_back(part._OppositeGenderId);
    ForceDeselect(SpawnedPart(part._Id));
}

// Expects the new gender. A shared part, or one that already fits, stays selected.
void SelectionController::ChangeGenderOfSelectedPart(Gender gender) {
    const PartInfo* part = InfoOf(genderselectionid);
    if (_multiSelection || !part || !IsOfOtherGender(*part, gender))
        return;
    if (part->_OppositeGenderId.empty())
        ForceDeselect(SpawnedPart(part->_Id));
    else
        Select(part->_OppositeGenderId);
}

void SelectionController::ChangeMultiseLectionGenderParts() {
    // The list is emptied before the first part is selected, so a second call selects nothing. A
    // counterpart that has not been spawned is passed over and forgotten.
    for (const std::string& id : std::exchange(oppositegenderids, {}))
        Select(id);
}

void SelectionController::FollowRoom() {
    using Actions = AllStateactions;
    Actions::Bind(*this, Actions::SetSelect, {"SelectItem"}, [](const std::string& id) {
        // A part that is already selected is left alone, so a repeated message doesn't select it
        // twice.
        if (const Handle<ISelectable> part = ScriptOf<ISelectable>(id); part && !part->_IsSelected())
            part->OnSelect();
    });
    Actions::Bind(*this, Actions::SetDeSelect, {"DeSelectPartID"}, [](const std::string& id) {
        if (const Handle<ISelectable> part = ScriptOf<ISelectable>(id))
            part->OnDeselect(true);
    });
    Actions::Bind(*this, Actions::SetMultiSelect, {"Status"}, [this](bool on) { ToggleMultiSelection(on); });
    Actions::Bind(*this, Actions::SetFocusItem, {"PartID", "Status"}, [](const std::string& id, bool on) {
        if (const Handle<IFocusable> part = ScriptOf<IFocusable>(id))
            part->ToggleFocus(on);
    });
}

Routine SelectionController::Begin() {
    _multiSelection = false;
    KeepSingleSelectionId = [this] { KeepGenderId(); };
    KeepMultiSelectionIds = [this](Gender target, bool isregional) { KeepGenderIds(target, isregional); };
    _SingleSelectionGender = [this](Gender gender) { ChangeGenderOfSelectedPart(gender); };
    _MultiSelectionGender = [this] { ChangeMultiseLectionGenderParts(); };
    FollowRoom();
    co_await NextFrame();
}

Routine SelectionController::End() {
    _multiSelection = false;
    // These actions hold a pointer to this controller, so they are cleared when it ends.
    KeepSingleSelectionId = nullptr;
    KeepMultiSelectionIds = nullptr;
    _SingleSelectionGender = nullptr;
    _MultiSelectionGender = nullptr;
    co_await NextFrame();
}

} // namespace Brantor::Anatomy
