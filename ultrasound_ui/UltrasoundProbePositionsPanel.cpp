/*
 * Shows the saved probe positions as rows, each with a button that loads it and one that deletes
 * it. The module keeps the positions; the rows only mirror them. Fill makes rows for those already
 * there and then listens for new ones, so a saved position comes back from the module as an event,
 * while deleting and clearing take the rows away here.
 */
#include "ultrasound_ui/UltrasoundProbePositionsPanel.h"

#include "engine/Text.h"
#include "ui/factory/AppUIManager.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/NotSaved.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ui/windows/WindowHeader.h"
#include "ultrasound_ui/LabelButton.h"

using namespace Engine;

namespace Brantor::Ultrasound {

namespace {

UltrasoundManager& Module() { return *UltrasoundManager::Instance(); }

/// The list is right, but it won't be there after the next start.
void TellTrouble(const Result<>& written) {
    if (!written)
        NotSaved::Tell(written.Why());
}

AnchoredRect& PlaceIn(const SceneObject& row, const char* name) {
    return *AsRect(row.Transform().Find(name).Get());
}

} // namespace

void UltrasoundProbePositionsPanel::Fill() {
    SetUpHeader(*this, {ProbePosPanelTitle, ProbePosPanelExitBtn}, "Save Probe Position",
                [this] { SetPanelActive(false, false); });
    AddLabelButton(SaveBtnRect, "Save", [this] { SaveProbePositionDialogue(); });
    AddLabelButton(ClearBtnRect, "Clear All", [this] { ClearAll(); });
    for (const UltrasoundManager::Position& position : Module().ProbePositions())
        CreateProbePositionButton(position);
    // Added after the loop, so that a position gets its row either from the list or from the
    // event, not from both.
    Module().OnPositionSaved.Add(
        *this, [this](const UltrasoundManager::Position& position) { CreateProbePositionButton(position); });
}

// Makes no row itself: the listener from Fill does that when the module tells of the saved
// position. A name of blanks alone is refused.
void UltrasoundProbePositionsPanel::SaveProbePositionDialogue() {
    const auto isName = [](const std::string& text) { return !Trimmed(text).empty(); }; // one reads its row
    DialogueUIManager::Instance()->OpenUserInputDialogue(
        "Enter Probe Position name",
        [](const std::string& name) { TellTrouble(Module().SaveProbePosition(name)); }, "Enter", "QX0301",
        "QX0294", isName, "This can’t be a name. Choose another one.", {}, "Name....");
}

void UltrasoundProbePositionsPanel::CreateProbePositionButton(const UltrasoundManager::Position& position) {
    SceneObject& row = _rowTemplate.Instantiate(Scene(), ProbePosContent.Get());
    AnchoredRect &name = PlaceIn(row, "Name"), &remove = PlaceIn(row, "Delete");
    // The button copies the position, since the reference given to this method needn't last until
    // the click.
    AppUIManager::Instance()->CreateLabelButton(
        UIData()._ItemButtonTemplate, row.Transform(), "",
        [position] { Module().LoadProbePosition(*position); }, name.Height(), &name,
        [&](ItemButtonInfo& button) {
            button.ShowOwnName(position->Name);
            button._LabelText->SetAlignment(Alignment::MiddleLeft);
            KeepPainted(button);
        });
    // The row goes whatever result the removal gives: a failure is told to the user, but doesn't
    // keep the row.
    AppUIManager::Instance()->CreateIconButton(
        UIData()._MenuButtonTemplate, row.Transform(), "I0116", "", ItemStatus::Active,
        [id = position->PosID, row = Handle(&row)] {
            TellTrouble(Module().RemoveProbePosition(id));
            row->Destroy();
        },
        &remove, KeepPainted);
}

void UltrasoundProbePositionsPanel::ClearAll() {
    // A copy of the list, because destroying rows may change the children while the loop walks
    // them.
    const std::vector<Engine::Transform*> rows = ProbePosContent->Children();
    for (Engine::Transform* row : rows)
        row->Object().Destroy();
    TellTrouble(Module().ClearAllProbePositions());
}

} // namespace Brantor::Ultrasound
