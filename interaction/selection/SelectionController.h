#pragma once

#include "anatomy/BodyRecords.h"
#include "core/scheduling/Manager.h"
#include "engine/Event.h"
#include "engine/SceneObject.h"
#include "interaction/selection/SelectedItem.h"
#include "interaction/selection/SelectedList.h"

#include <string>
#include <vector>

namespace Brantor::Anatomy {

class SelectablePart;

/// Which parts of the model are selected: one, or several while multi-selection is on. Whoever wants to
/// select a part calls its `OnSelect`, and the steps are done here; windows and the room follow the events.
/// It keeps ids only.
class SelectionController : public Engine::Tracked, public Manager {
public:
    /// False while no module with parts is open.
    static bool s_MultiSelectionEnabled();

    /// The only one, or the last of several; empty for none.
    const std::string& _SelectedPartId() const { return _selectedPartId; }
    /// Of the multi-selection, in the order in which they were selected.
    const std::vector<std::string>& _SelectedPartsIds() const { return _selectedpartIds; }
    bool IsSelected(const std::string& partId) const;
    /// Somebody else in the room has selected it, or has begun the multi-selection or added to it.
    bool IsOthersToo() const { return _isOthersToo; }
    bool AreAnyPartsSelected() const { return !_selectedpartIds.empty() || !_selectedPartId.empty(); }
    /// A part, or a subpart.
    Engine::Handle<Engine::SceneObject> _SelectedObject() const;
    std::vector<Engine::Handle<Engine::SceneObject>> _SelectedObjects() const;

    /// As if the part had been pointed at. It may be gone meanwhile.
    static void Select(const std::string& partId);

    // For the parts themselves. One that isn't forced out is one of several that the user takes off.
    void Select(SelectablePart& part);
    void Deselect(SelectablePart& part, bool forceDeselect);

    void DeselectSelectedPart();
    void DeselectAllParts();
    void ToggleMultiSelection(bool value);

    SelectedItem item; // of the only one
    SelectedList list; // of several

    Engine::Event<> OnSelectionChange;
    Engine::Event<const SelectablePart&> OnPartSelected; // when all else is done
    Engine::Event<> OnAskedAgain;                        // for the only one, by pointing at it
    Engine::Event<bool> OnMultiSelectionSwitched;

    // Before a change of the model's gender, so that the counterparts are selected afterwards.
    void KeepSingleSelectionId();
    void KeepMultiSelectionIds(Gender target, bool isregional);

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void SelectPart(const std::string& partId);
    void DeselectPart(const std::string& partId);
    void FollowModel();
    void FollowRoom();
    /// Selects again what went with the skeleton.
    void SelectAgain();
    void KeepCounterpart(const PartInfo& part);
    void ChangeGenderOfSelectedPart(Gender gender);
    void ChangeMultiseLectionGenderParts();

    bool _multiSelection = false, _isOthersToo = false;
    bool _isBodyReplaced = false; // by a view that opens
    std::string _selectedPartId;
    std::vector<std::string> _selectedpartIds;
    std::string _goneWithSystem;                // was selected when the skeleton was last switched off
    std::vector<std::string> oppositegenderids; // to be selected after the change
    std::string genderselectionid;
};

} // namespace Brantor::Anatomy
