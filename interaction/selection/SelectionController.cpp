/*
 * Keeps the ids of the selected parts and leads each change through one sequence of steps. A part
 * hands itself to Select or Deselect, which lights or dims it, updates the list and the ids, and
 * tells followers and the room. FollowModel and FollowRoom bring in changes from outside, mostly
 * by way of the parts' own OnSelect and OnDeselect. A change of gender takes two phases: ids are
 * kept before it, and the counterparts are selected once the new gender has been spawned.
 */
#include "interaction/selection/SelectionController.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy/MicroscopicManager.h"
#include "anatomy/RegionalManager.h"
#include "anatomy/SystemsManager.h"
#include "core/util/Gliding.h"
#include "engine/Text.h"
#include "interaction/camera/ModelView.h"
#include "interaction/hands/WholeBody.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/pointer/IFocusable.h"
#include "interaction/selection/BonePartDemo.h"
#include "interaction/selection/SelectablePart.h"
#include "multiuser/bus/RoomActions.h"

#include <algorithm>
#include <utility>

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

constexpr const char* Skeleton = "S01"; // a part of it comes back selected

/// Parts may be gone meanwhile.
void ForceDeselect(const Handle<SceneObject>& object) {
    if (const Handle<ISelectable> part = GetFrom<ISelectable>(object))
        part->OnDeselect(true);
}

/// Of the body, or a piece of a microscopic model.
Handle<SceneObject> SpawnedPart(const std::string& id) {
    const Handle<SceneObject> part = AnatomyDataManager::Instance()->SpawnedObject(id);
    const auto* piece = MicroscopicManager::Instance()->_SpawnedMicroscopicPartsObjects.Find(id);
    // The object of the body wins; a microscopic piece is used where the body has none for this
    // id.
    return !part && piece ? *piece : part;
}

const PartInfo* InfoOf(const std::string& partId) {
    return AnatomyDataManager::Instance()->_partInfos.Find(partId);
}

/// This user's own actions, done once more on top of others', have no sender.
bool IsDoneByAnother() {
    return NetworkManager::SentFromNet() && !NetworkManager::Instance()->Actor().empty();
}

bool IsOfOtherGender(const PartInfo& part, Gender gender) {
    return part._Gender != Gender::SHARED && part._Gender != gender;
}

} // namespace

bool SelectionController::s_MultiSelectionEnabled() {
    const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    return selection && selection->_multiSelection;
}

bool SelectionController::IsSelected(const std::string& partId) const {
    // Among several parts the list of ids decides, since _selectedPartId then names just the last
    // of them.
    return _multiSelection ? std::ranges::find(_selectedpartIds, partId) != _selectedpartIds.end()
                           : _selectedPartId == partId;
}

Handle<SceneObject> SelectionController::_SelectedObject() const { return SpawnedPart(_selectedPartId); }

std::vector<Handle<SceneObject>> SelectionController::_SelectedObjects() const {
    std::vector<Handle<SceneObject>> objects;
    // Ids whose objects have gone are skipped, so the result can be shorter than the list of ids.
    for (const std::string& id : _selectedpartIds)
        if (const Handle<SceneObject> object = SpawnedPart(id))
            objects.push_back(object);
    return objects;
}

void SelectionController::Select(const std::string& partId) {
    if (const Handle<ISelectable> part = GetFrom<ISelectable>(SpawnedPart(partId)))
        part->OnSelect();
}

void SelectionController::Select(SelectablePart& part) {
    // A part that is already selected stops here, so a repeated call fires no event and shares
    // nothing. Subparts can be selected singly, but not among several.
    if (part._IsSelected() || !AnatomyModule::MaySelect() || (_multiSelection && part._IsSubPart))
        return;
    if (!_multiSelection)
        ForceDeselect(_SelectedObject()); // first: one may be lit as a piece of the other
    part.Show(true);
    // Comes before SelectPart, so that whoever follows OnSelectionChange already finds the part in
    // the list.
    if (_multiSelection)
        list.Add(part._Id());
    // Among several parts the flag sticks: if another user adds the second of three, it stays true
    // for the third, whoever adds that. A single selection sets it afresh each time.
    _isOthersToo = (_multiSelection && _isOthersToo) || IsDoneByAnother();
    SelectPart(part._Id());
    // Refresh reads the id back from this controller, so it has to come after SelectPart. While
    // several are selected it leaves the path empty.
    item.Refresh();
    part.NotifyPivot(true);
    OnPartSelected(part);
    ShareAction(RoomActions::Select, part._Id(), _multiSelection ? std::optional(true) : std::nullopt);
}

void SelectionController::Deselect(SelectablePart& part, bool forceDeselect) {
    if (!part._IsSelected())
        return;
    // Pointing at the only selected part once more doesn't take it off; it stays lit and followers
    // get OnAskedAgain.
    if (!_multiSelection && !forceDeselect)
        return OnAskedAgain();
    const std::string id = part._Id();
    if (!forceDeselect)
        ShareAction(RoomActions::Deselect, id); // else the others go on with it
    part.Show(false);
    list.Remove(id);
    DeselectPart(id);
}

void SelectionController::SelectPart(const std::string& partId) {
    if (_multiSelection && !IsSelected(partId))
        _selectedpartIds.push_back(partId);
    _selectedPartId = partId;
    OnSelectionChange();
}

void SelectionController::DeselectPart(const std::string& partId) {
    if (_multiSelection) {
        std::erase(_selectedpartIds, partId);
        // The last id left takes over: with A, B and C selected, taking C off makes B the current
        // one, and taking A off leaves C.
        _selectedPartId = _selectedpartIds.empty() ? std::string() : _selectedpartIds.back();
    } else if (_selectedPartId == partId) {
        _selectedPartId.clear();
    } else {
        // Another part is the selected one, so nothing has changed and no event fires.
        return;
    }
    OnSelectionChange();
}

void SelectionController::DeselectSelectedPart() {
    const Handle<SceneObject> object = _SelectedObject();
    // The result of ShareAction decides: where it is false, the part stays selected.
    if (object && ShareAction(RoomActions::Deselect, _selectedPartId))
        ForceDeselect(object);
}

void SelectionController::DeselectAllParts() {
    // Collected before the ids are cleared, as the objects are found through them.
    const std::vector<Handle<SceneObject>> objects = _SelectedObjects();
    _selectedpartIds.clear(); // first: whoever follows the selection doesn't see it shrink
    for (const Handle<SceneObject>& object : objects)
        ForceDeselect(object);
}

void SelectionController::ToggleMultiSelection(bool value) {
    if (value == _multiSelection)
        return;
    if (value) {
        // Subparts have no place among several, so a selected one is taken off before the
        // selection is carried over.
        if (AnatomyDataManager::Instance()->_subPartInfos.contains(_selectedPartId))
            DeselectSelectedPart();
        if (!_selectedPartId.empty()) {
            // The part selected so far becomes the first of several: with A selected, the ids
            // start as {A} and the list gets A as well.
            _selectedpartIds = {_selectedPartId};
            list.Add(_selectedPartId);
        }
    } else if (!_selectedpartIds.empty()) {
        _selectedPartId.clear();
        DeselectAllParts();
        _selectedpartIds.clear(); // also those whose objects have gone
    }
    // Set after the steps above, so that parts are still deselected in the mode in which they were
    // selected. Followers of the event below then see the new mode.
    _multiSelection = value;
    _isOthersToo = value && IsDoneByAnother();
    OnMultiSelectionSwitched(value);
}

void SelectionController::SelectAgain() {
    // The kept id is emptied as it is used, so it is selected once at most. While something else
    // is selected it isn't used.
    if (!_multiSelection && !AreAnyPartsSelected())
        Select(std::exchange(_goneWithSystem, {}));
}

void SelectionController::FollowModel() {
    // Works by id, so it has an effect only while the object can still be found.
    const auto deselect = [](const std::string& id) { ForceDeselect(SpawnedPart(id)); };
    AnatomyDataManager::Instance()->OnPartDespawned.Add(*this, deselect);
    MicroscopicManager::Instance()->OnMicroPartDespawned.Add(*this, deselect);

    const Handle<SystemsManager> systems = SystemsManager::Instance();
    systems->OnSystemGoes.Add(*this, [this](const std::string& system) {
        // The system is read from the record of the whole part, but the id that is kept is the
        // selected one, so a subpart comes back as itself.
        const PartInfo* part = InfoOf(AnatomyDataManager::Instance()->WholePartOf(_selectedPartId));
        if (system == Skeleton && part && part->_SystemId == system)
            _goneWithSystem = _selectedPartId;
    });
    systems->OnGenderChosen.Add(*this, [this](Gender gender) {
        // This is the first phase and deals with the old ids. The handler of OnGenderSpawned below
        // does the second.
        _multiSelection ? KeepMultiSelectionIds(gender, false) : KeepSingleSelectionId();
    });
    systems->OnSystemShown.Add(*this, [this](const std::string& system) {
        if (system == Skeleton)
            SelectAgain();
    });

    if (const Handle<AnatomyModule> module = AnatomyModule::Instance()) {
        module->OnModeLeaves.Add(*this, [this](ModelModes) {
            // The first call takes off several parts by their list, the second a single part,
            // which that list doesn't hold.
            DeselectAllParts();
            ForceDeselect(_SelectedObject());
        });
        module->OnModelReset.Add(*this, [this] { _goneWithSystem.clear(); });
        module->OnCheckModeSet.Add(*this, [this](CheckModes mode) {
            if (mode == CheckModes::Topographic) // where parts are only read
                _multiSelection ? ToggleMultiSelection(false) : ForceDeselect(_SelectedObject());
        });
    }

    const Handle<RegionalManager> regional = RegionalManager::Instance();
    regional->OnViewOpens.Add(*this, [this, regional, systems](Gender gender) {
        // Remembered until the view has spawned its parts. If nothing is selected by then, the
        // multi-selection is switched off there, and the flag is cleared in the same step.
        _isBodyReplaced = !regional->IsMergeOn();
        // Without merging, a single selection is dropped. With merging, ids are kept if the view's
        // gender differs from the model's; if it is the same, the selection stays untouched.
        if (!regional->IsMergeOn() && !_multiSelection)
            ForceDeselect(_SelectedObject());
        else if (regional->IsMergeOn() && gender != systems->SystemGender())
            _multiSelection ? KeepMultiSelectionIds(gender, true) : KeepSingleSelectionId();
    });
    regional->OnSpawnRegionalFromTextAsset.Add(*this, [this](Gender) {
        if (std::exchange(_isBodyReplaced, false) && !AreAnyPartsSelected())
            ToggleMultiSelection(false); // its window would only tell that it holds nothing
    });
    regional->OnGenderSpawned.Add(*this, [this, systems](Gender gender) {
        if (gender != systems->SystemGender())
            return; // a later change is still under way
        _multiSelection ? ChangeMultiseLectionGenderParts() : ChangeGenderOfSelectedPart(gender);
    });
}

void SelectionController::KeepSingleSelectionId() {
    if (!_selectedPartId.empty()) // else an earlier change may still be under way
        genderselectionid = _selectedPartId;
}

void SelectionController::KeepMultiSelectionIds(Gender target, bool isregional) {
    // Turns waiting ids round if the gender changes back too early. Say B waits as the counterpart
    // of A: a change back to A's gender puts A in its place, provided that B's record names A.
    for (std::string& id : oppositegenderids) { // of an earlier change that is still under way
        if (const PartInfo* part = InfoOf(id); part && IsOfOtherGender(*part, target))
            id = part->_OppositeGenderId;
    }
    // A copy, because KeepCounterpart deselects parts and so shortens _selectedpartIds during the
    // loop. It runs from newest to oldest: A, B, C are handled as C, B, A, and their counterparts
    // are selected later in that order.
    const std::vector<std::string> selected(_selectedpartIds.rbegin(), _selectedpartIds.rend());
    for (const std::string& id : selected)
        if (const PartInfo* part = InfoOf(id); part && IsOfOtherGender(*part, target))
            KeepCounterpart(*part);
    // An id may still wait here from a change made with a single selection. A regional view takes
    // it along, but only if several-mode parts were selected too.
    if (const PartInfo* part = InfoOf(genderselectionid);
        isregional && !selected.empty() && part && IsOfOtherGender(*part, target))
        KeepCounterpart(*part);
}

void SelectionController::KeepCounterpart(const PartInfo& part) {
    // A counterpart is kept once, and an empty id not at all. The part itself is deselected in
    // either case.
    if (!part._OppositeGenderId.empty() &&
        std::ranges::find(oppositegenderids, part._OppositeGenderId) == oppositegenderids.end())
        oppositegenderids.push_back(part._OppositeGenderId);
    ForceDeselect(SpawnedPart(part._Id));
}

void SelectionController::ChangeGenderOfSelectedPart(Gender gender) {
    // Taken out before the checks, so that no way out of this method leaves the id behind for a
    // later change.
    const std::string kept = std::exchange(genderselectionid, {});
    const PartInfo* part = InfoOf(kept);
    // A different part selected while the change was under way wins over the kept one.
    const bool hasChosenAnother = !_selectedPartId.empty() && _selectedPartId != kept;
    if (_multiSelection || !part || part->_Gender == Gender::SHARED || hasChosenAnother)
        return;
    if (!IsOfOtherGender(*part, gender))
        Select(kept); // there and back again
    else if (part->_OppositeGenderId.empty())
        ForceDeselect(SpawnedPart(kept));
    else
        Select(part->_OppositeGenderId);
}

void SelectionController::ChangeMultiseLectionGenderParts() {
    // The kept ids are moved out and emptied before the loop, so they are used once and nothing
    // that Select sets off can alter the sequence.
    for (const std::string& id : std::exchange(oppositegenderids, {}))
        Select(id);
}

void SelectionController::FollowRoom() {
    list.FollowRoom();
    // The flag sent along isn't read: whether the part joins others or replaces them depends on
    // the mode here.
    FollowAction(*this, RoomActions::Select,
                 [](const std::string& id, const std::optional<bool>&) { Select(id); });
    FollowAction(*this, RoomActions::Deselect, [this](const std::string& id) {
        ForceDeselect(SpawnedPart(id));
        // Otherwise the skeleton would bring back a part that another user has taken off.
        if (_goneWithSystem == id)
            _goneWithSystem.clear();
    });
    FollowAction(*this, RoomActions::MultiSelect, [this](bool on) {
        if (!on && !_multiSelection) // what was chosen among several comes when it is over here
            ForceDeselect(_SelectedObject());
        ToggleMultiSelection(on);
    });
    FollowAction(*this, RoomActions::DragPart,
                 [](const std::string& id, const Vector3& place, const Quaternion& turn, bool isHeld,
                    const std::optional<Vector3>& inSystem, const std::optional<Quaternion>& turnInSystem) {
                     constexpr float Duration = 0.3f;
                     const Handle<BonePartDemo> part = GetFrom<BonePartDemo>(SpawnedPart(id));
                     if (!part)
                         return;
                     const Engine::Transform& home = *part->Transform().Parent();
                     // A place given relative to the system is turned into world space through
                     // this user's own parent transform, so the part sits right on the body
                     // wherever the model stands here.
                     if (inSystem && turnInSystem)
                         return part->PartMoveListener(home.PointToWorld(*inSystem),
                                                       home.Rotation() * *turnInSystem, Duration, isHeld);
                     Gliding::End(home); // as its sender has it
                     const Pose here = WholeBody::Here(id, {place, turn});
                     part->PartMoveListener(here.position, here.rotation, Duration, isHeld);
                 });
    const Handle<NetworkManager> network = NetworkManager::Instance();
    network->OnRoleChanged.Add(*this, [network] {
        if (!network->IsEntitled())
            BonePartDemo::TakeFromHands();
    });
    network->OnActingEnded.Add(*this, [](const Player& player) {
        if (NetworkManager::State().isTrueMaster)
            BonePartDemo::TakeFromHandsOf(player.userId);
    });
    FollowAction(*this, RoomActions::FocusItem, [](const std::string& ids, bool on) {
        // Ids come in one string, parted by spaces: "a b" turns the view to both parts and ignores
        // `on`, while "a" alone goes to the part's own focus with it.
        if (const std::vector<std::string_view> all = Split(ids, ' '); all.size() > 1)
            ModelView::Instance()->LookAtAll({all.begin(), all.end()});
        else if (const Handle<IFocusable> part = GetFrom<IFocusable>(SpawnedPart(ids)))
            part->ToggleFocus(on);
    });
}

Routine SelectionController::Begin() {
    FollowModel();
    FollowRoom();
    co_await NextFrame();
}

Routine SelectionController::End() {
    // From here on s_MultiSelectionEnabled gives false; the ids stay as they are and no event
    // fires.
    _multiSelection = false;
    co_await NextFrame();
}

} // namespace Brantor::Anatomy
