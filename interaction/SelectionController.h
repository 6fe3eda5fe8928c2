#pragma once

#include "anatomy/BodyRecords.h"
#include "core/scheduling/Manager.h"
#include "engine/Event.h"
#include "engine/SceneObject.h"

#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// Which parts of the model are selected: one, or several while multi-selection is on. It keeps ids only: a
/// part lights up by itself and then calls `SelectPart`, and it is deselected through its own `OnDeselect`.
class SelectionController : public Engine::Tracked, public Manager {
public:
    /// False while no module with parts is open.
    static bool s_MultiSelectionEnabled();

    /// The only one, or the last of several; empty for none.
    const std::string& _SelectedPartId() const { return _selectedPartId; }
    /// Of the multi-selection, in the order in which they were selected.
    const std::vector<std::string>& _SelectedPartsIds() const { return _selectedpartIds; }
    bool IsSelected(const std::string& partId) const;
    bool AreAnyPartsSelected() const { return !_selectedpartIds.empty() || !_selectedPartId.empty(); }
    /// A part, or a subpart.
    Engine::Handle<Engine::SceneObject> _SelectedObject() const;
    std::vector<Engine::Handle<Engine::SceneObject>> _SelectedObjects() const;

    void SelectPart(const std::string& partId);
    void DeselectPart(const std::string& partId);
    void DeselectSelectedPart();
    void DeselectAllParts();
    void ToggleMultiSelection(bool value);

    Engine::Event<> OnSelectionChange;
    Engine::Event<bool> OnMultiSelectionSwitched;

    // Around a change of the model's gender, so that the counterparts are selected afterwards. The first two
    // come before it.
    Engine::Action<> KeepSingleSelectionId;
    Engine::Action<Gender, bool> KeepMultiSelectionIds;
    Engine::Action<Gender> _SingleSelectionGender;
    Engine::Action<> _MultiSelectionGender;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void FollowRoom();
    void KeepGenderId() { genderselectionid = _selectedPartId; }
    void KeepGenderIds(Gender target, bool isregional);
    void KeepCounterpart(const PartInfo& part);
    void ChangeGenderOfSelectedPart(Gender gender);
    void ChangeMultiseLectionGenderParts();

    bool _multiSelection = false;
    std::string _selectedPartId;
    std::vector<std::string> _selectedpartIds;
    std::vector<std::string> oppositegenderids; // to be selected after the change
    std::string genderselectionid;
};

} // namespace Brantor::Anatomy
