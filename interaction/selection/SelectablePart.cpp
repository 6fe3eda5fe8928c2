/*
 * Passes the wish to select or deselect on to the selection controller, which as a friend can set
 * the part's state, label and light through Show.
 */
#include "interaction/selection/SelectablePart.h"

#include "interaction/parts/PartToolsManager.h"

namespace Brantor::Anatomy {

void SelectablePart::OnSelect() {
    if (const Engine::Handle<SelectionController> selection = PartToolsManager::s_SelectionController())
        selection->Select(*this);
}

void SelectablePart::OnDeselect(bool forceDeselect) {
    // Without a controller only a forced deselection takes effect, directly on the part.
    if (const Engine::Handle<SelectionController> selection = PartToolsManager::s_SelectionController())
        selection->Deselect(*this, forceDeselect);
    else if (forceDeselect)
        Show(false);
}

void SelectablePart::LeaveSelection() {
    if (_isSelected)
        OnDeselect(true);
}

void SelectablePart::Show(bool isSelected) {
    _isSelected = isSelected;
    if (Label)
        Label->SetActive(isSelected);
    LightUp(isSelected);
}

} // namespace Brantor::Anatomy
