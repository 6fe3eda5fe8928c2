/*
 * Lists the notes on diseases as names with texts that unfold, and keeps them in step with the
 * reading, which holds what is unfolded. A press only calls Flip, and OnFlipped leads back to
 * ShowText, which sets the toggle and the text. Rows are made when the notes are opened, or when
 * they change while open. A row has the same index as its note.
 */
#include "anatomy_ui/parts/ClinicalView.h"

#include "engine/ui/Layout.h"
#include "interaction/parts/PartToolsManager.h"
#include "ui/factory/AppUIManager.h"
#include "ui/themes/UIInitializationSettings.h"

#include <algorithm>
#include <utility>

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

constexpr float RowWidth = 338.69f, RowHeight = 25, TextSize = 15;

const UIInitializationSettings& Data() { return UIData(); }

Clinical& Notes() { return PartToolsManager::s_Reading()->clinical; }

} // namespace

void ClinicalView::Create(::PartToolsPanel& panel) {
    _panel = panel;
    const Handle<PartReading> reading = PartToolsManager::s_Reading();
    Notes().OnFlipped.Add(*this, [this](std::size_t note) { ShowText(note); });
    Notes().OnNotesChanged.Add(*this, [this, reading] {
        // Also while the notes are closed, or the next opening would find the old rows and not
        // fill.
        Clear();
        if (reading->Open() == PartReading::Kind::Clinical)
            Fill();
    });
    reading->OnSwitched.Add(*this, [this](PartReading::Kind kind, bool isOpen) {
        if (kind == PartReading::Kind::Clinical && isOpen && _rows.empty())
            Fill();
    });
}

void ClinicalView::Clear() {
    if (_ClinicalHeader)
        _ClinicalHeader->Destroy();
    for (const Row& row : std::exchange(_rows, {})) {
        row.name->Object().Destroy();
        row.text->Destroy();
    }
}

void ClinicalView::Fill() {
    if (!Notes().Heading().empty())
        AddHeading(Notes().Heading());
    for (const Clinical::Note& note : Notes().Notes())
        AddNote(note.id);
    // Brings back what was unfolded before, once all the rows are there.
    for (std::size_t i = 0; i < _rows.size(); ++i)
        ShowText(i);
}

void ClinicalView::AddHeading(const std::string& id) {
    AppUIManager::Instance()->CreateDescriptionText(
        Data()._DescriptionTemplate, *_panel->_ClinicalButtonHolder, Data()._HeaderTextSettings, {}, id,
        [&](DescriptionTextInfo& heading) {
            heading._LabelText->SetAlignment(Alignment::MiddleCenter);
            _ClinicalHeader = heading.Object();
        });
}

void ClinicalView::AddNote(const std::string& id) {
    std::string textId = id;
    // Every N in the id becomes a D, so the name N12 has its text under D12.
    std::ranges::replace(textId, 'N', 'D');

    Row& row = _rows.emplace_back();
    // The row is already listed, so the first one gets the index 1 - 1 = 0. The toggle's own state
    // is ignored, since the reading decides.
    AppUIManager::Instance()->CreateLabelToggle(
        Data()._ItemToggleTemplate, *_panel->_ClinicalButtonHolder, id,
        [note = _rows.size() - 1](bool) { Notes().Flip(note); }, Data()._VerticalItemSize,
        _panel->_ClinicalButton,
        [&](ItemToggleInfo& toggle) {
            toggle._LabelText->SetAlignment(Alignment::MiddleLeft);
            // A finger size of 40 makes the row 40 high, while one of 20 leaves it at 25.
            toggle.Object().Add<LayoutElement>().SetPreferred(
                {RowWidth, std::max(RowHeight, Data()._FingerSize)});
            row.name = toggle;
        });
    AppUIManager::Instance()->CreateDescriptionText(Data()._DescriptionTemplate,
                                                    *_panel->_ClinicalButtonHolder, Data()._BodyTextSettings,
                                                    {}, textId, [&](DescriptionTextInfo& description) {
                                                        description._LabelText->SetFontSize(TextSize);
                                                        row.text = description.Object();
                                                    });
}

void ClinicalView::ShowText(std::size_t note) {
    if (note >= _rows.size()) // it isn't seen
        return;
    const bool isUnfolded = Notes().Notes()[note].isUnfolded;
    // With a notification the toggle would call Flip again and undo the change.
    _rows[note].name->_Toggle->SetIsOnWithoutNotify(isUnfolded);
    _rows[note].text->SetActive(isUnfolded);
    _panel->AdjustReadingArea();
}

} // namespace Brantor::Anatomy
