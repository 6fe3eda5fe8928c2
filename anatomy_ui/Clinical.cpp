/*
 * Lists clinical notes for the body system of the selected part. The table is loaded once and kept
 * by id; for a selection its rows are filtered by the system digits within the ids, and become a
 * heading or a name with a folded text. Names and texts stand in turn in one list, and a name's
 * place in it is what the room exchanges to unfold the same note elsewhere. DeleteClinicalButtons
 * has to follow a change of selection, since filling does nothing while notes are present.
 */
#include "anatomy_ui/Clinical.h"

#include "anatomy/ContentLists.h"
#include "anatomy_ui/PartToolsPanel.h"
#include "anatomy_ui/PartToolsUIManager.h"
#include "core/Platform.h"
#include "core/content/RemoteContentLoader.h"
#include "engine/Log.h"
#include "engine/ui/Layout.h"
#include "interaction/PartToolsManager.h"
#include "multiuser/bus/RoomActions.h"
#include "ui/factory/AppUIManager.h"
#include "ui/themes/UIInitializationSettings.h"

#include <algorithm>

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

constexpr float RowWidth = 338.69f, RowHeight = 25, TextSize = 15;

const UIInitializationSettings& Data() { return UIData(); }

// Reads the second character, so the id needs at least two; BelongsTo, asked before, has made sure
// of four.
bool IsHeading(const std::string& id) { return id[1] == 'S'; }

/// "NC01001" belongs to the system of "N01710190".
bool BelongsTo(const std::string& id, const std::string& partId) {
    // Compares characters 2 and 3 of the note with 1 and 2 of the part, counted from 0: "01" in
    // both ids above. The lengths come first because compare throws when the start lies beyond the
    // end, as it would for an empty part id.
    return id.size() >= 4 && partId.size() >= 3 && id.compare(2, 2, partId, 1, 2) == 0;
}

} // namespace

Routine Clinical::LoadClinicalXml() {
    FollowAction(*this, RoomActions::ClinicalNote, [this](int place) { FlipNote(place); });
    co_await RemoteContentLoader::LoadAsset<std::string>(
        "Assets/Deseases.xml", [this](const std::string& text) {
            ClinicalHolder table;
            if (const Result<> read = table.LoadClinicalXml(text))
                TakeTable(table);
            else
                Log::Error(read.Why());
        });
    co_await FrameEnd();
}

// The place comes from the room, where another part may be selected, so it is checked against the
// list. Names stand at even places, 0, 2, 4; an element without a toggle is left alone.
void Clinical::FlipNote(int place) {
    const bool isListed = place >= 0 && place < int(_clinicalButtonList.size());
    const Handle<UIInfoBase> element = isListed ? _clinicalButtonList[std::size_t(place)] : nullptr;
    if (const auto name = element ? element->Object().Get<ItemToggleInfo>() : nullptr)
        name->_Toggle->SetIsOn(!name->_Toggle->IsOn());
}

void Clinical::TakeTable(const ClinicalHolder& table) {
    // The columns are read separately and may differ in length. With 12 ids, 12 names and 11
    // descriptions, 11 rows are taken, so no index runs past a column's end.
    const std::size_t rows = std::min(
        {table.DataDiseaseID.size(), table.DataDiseaseName.size(), table.DataDiseaseDescription.size()});
    for (std::size_t i = 0; i < rows; ++i) {
        const std::string& id = table.DataDiseaseID[i];
        _clinicalInfoDict.Add(id,
                              ClinicalInfo{table.DataDiseaseDescription[i], table.DataDiseaseName[i], id});
    }
}

void Clinical::LoadClinical(bool value) {
    const Handle<PartToolsPanel> panel = PartToolsUIManager::s_Instance()->PartToolsPanel();
    if (!panel)
        return;
    if (value)
        LoadClinicalButtons();
    panel->_ClinicalScrollView->SetActive(value);
    if (value)
        PartToolsUIManager::s_Instance()->UpdatePartToolsUIOnOpen("Clinical");
    else
        PartToolsUIManager::s_Instance()->UpdatePartToolsUIOnClose();
}

void Clinical::LoadClinicalButtons() {
    // A heading is not in this list, so a system with a heading but no notes is gone through again
    // on the next call. AddHeading allows for that by removing the former heading.
    if (!_clinicalButtonList.empty() || !PartToolsUIManager::s_Instance()->PartToolsPanel())
        return;
    const std::string partId = PartToolsManager::s_SelectionController()->_SelectedPartId();
    for (const auto& [id, info] : _clinicalInfoDict) {
        if (BelongsTo(id, partId))
            IsHeading(id) ? AddHeading(id) : AddNote(id);
    }
}

// There is one heading at a time: a further one replaces it.
void Clinical::AddHeading(const std::string& id) {
    const Handle<PartToolsPanel> panel = PartToolsUIManager::s_Instance()->PartToolsPanel();
    if (_ClinicalHeader)
        _ClinicalHeader->Object().Destroy();
    AppUIManager::Instance()->CreateDescriptionText(
        Data()._DescriptionTemplate, *panel->_ClinicalButtonHolder, Data()._HeaderTextSettings,
        Platform::Current()._IsPhone() ? panel->_ClinicalButton : nullptr, id,
        [&](DescriptionTextInfo& heading) {
            heading._LabelText->SetAlignment(Alignment::MiddleCenter);
            _ClinicalHeader = heading;
        });
}

void Clinical::AddNote(const std::string& id) {
    const Handle<PartToolsPanel> panel = PartToolsUIManager::s_Instance()->PartToolsPanel();
    const bool isPhone = Platform::Current()._IsPhone();
    const Handle<AnchoredRect> place = isPhone ? panel->_ClinicalButton : panel->_MultiselectionButton;
    std::string textId = id;
    // The text has the name's id with D for N: "NC01001" unfolds "DC01001".
    std::ranges::replace(textId, 'N', 'D');

    // Taken before the pair is added, so it is the place the name will have: 0 for the first note,
    // 2 for the second.
    const int index = int(_clinicalButtonList.size());
    Handle<ItemToggleInfo> name;
    AppUIManager::Instance()->CreateLabelToggle(
        Data()._ItemToggleTemplate, *panel->_ClinicalButtonHolder, id, {}, Data()._VerticalItemSize, place,
        [&](ItemToggleInfo& toggle) {
            toggle._LabelText->SetAlignment(Alignment::MiddleLeft);
            toggle.Object().Add<LayoutElement>().SetPreferred(
                {RowWidth, isPhone ? panel->_ClinicalButton->Height() : RowHeight});
            name = toggle;
        });
    Handle<DescriptionTextInfo> text;
    AppUIManager::Instance()->CreateDescriptionText(Data()._DescriptionTemplate,
                                                    *panel->_ClinicalButtonHolder, Data()._BodyTextSettings,
                                                    {}, textId, [&](DescriptionTextInfo& description) {
                                                        description._LabelText->SetFontSize(TextSize);
                                                        description.Object().SetActive(false);
                                                        text = description;
                                                    });
    // Bound after both elements exist, as the handler needs the text. Unfolding changes the height
    // of the content, so the reading area is adjusted each time before the place is shared.
    name->_Toggle->OnValueChanged.Add(*text, [text, index](bool isOn) {
        text->Object().SetActive(isOn);
        PartToolsUIManager::s_Instance()->AdjustReadingArea();
        ShareAction(RoomActions::ClinicalNote, index);
    });
    // Name and text go in together; a lone element would shift the places that the room sends.
    _clinicalButtonList.insert(_clinicalButtonList.end(), {name, text});
}

void Clinical::DeleteClinicalButtons() {
    for (const Handle<UIInfoBase>& element : _clinicalButtonList) {
        if (element)
            element->Object().Destroy();
    }
    // Has to come before the reload, which returns at once if the list is not empty.
    _clinicalButtonList.clear();
    if (_ClinicalHeader)
        _ClinicalHeader->Object().Destroy();
    LoadClinicalButtons();
}

} // namespace Brantor::Anatomy
