/*
 * Fills the search window with its controls, then turns what the user types into a list of rows.
 * Text runs from the field through `Type` to `SearchManager`, and what comes back, from there or
 * through the callback that `Begin` sets, ends in `CreateSearchButtonList`. Rows hold only an
 * index: `ShowRow` and `ChooseRow` look it up in `_found`, or in `_elsewhere` when nothing was
 * found. So both vectors have to be up to date before the list is told its number of rows.
 */
#include "anatomy_ui/parts/SearchUIManager.h"

#include "anatomy/AnatomyModule.h"
#include "anatomy/ItemIds.h"
#include "anatomy_ui/shell/CanvasUIReferencesHolder.h"
#include "anatomy_ui/shell/ModelUIManager.h"
#include "anatomy_ui/views/RegionalUIManager.h"
#include "engine/Runtime.h"
#include "engine/Text.h"
#include "engine/ui/FingerRoom.h"
#include "interaction/pointer/ModelPointer.h"
#include "interaction/selection/FoundParts.h"
#include "ui/factory/AppUIManager.h"
#include "ui/factory/ElementParts.h"
#include "ui/languages/LanguagesController.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ui/widgets/HoverScrollingHandler.h"

#include <algorithm>

using namespace Engine;
using Languages::LanguagesController;
using Languages::Translated;

namespace Brantor::Anatomy {

namespace {

const UIInitializationSettings& Data() { return UIData(); }

constexpr const char* OneWordIsEnough = "Nothing found. One word of the name is enough.";

} // namespace

Handle<SearchUIManager> SearchUIManager::Instance() { return Runtime::Current().Single<SearchUIManager>(); }

// Without its panel it ends here with nothing bound. Otherwise the controls come first, since all
// that is bound afterwards reaches for `_field` and the list.
Routine SearchUIManager::Begin() {
    searchPanel = PanelOf<SearchPanel>(CanvasUIReferencesHolder::s_Instance()->_SearchPanel);
    if (!searchPanel)
        co_return;
    CreateTitles();
    CreateField();
    CreateOptions();
    if (searchPanel->_SearchSettingsToggle)
        CreateCloseButton();
    else
        FadeWhileUnused();
    // The panel keeps itself out of sight until this first call, so it comes after the controls
    // have been made.
    searchPanel->MakeRoom(false);
    searchPanel->_List->OnShowRow = [this](SceneObject& row, int index) {
        ShowRow(*row.Get<SearchRow>(), index);
    };
    co_await NextFrame();
    const Handle<SearchManager> search = SearchManager::Instance();
    search->_ClearSearchButtonList = [this] { ClearSearchButtonList(); };
    search->_CreateSearchButtonList = [this](const SearchManager::Items& found) {
        CreateSearchButtonList(found);
    };
    FollowModel();
    ClearSearchButtonList();
    if (searchPanel->_SearchSettingsToggle)
        searchPanel->ForceClosePanel(true);
}

// The two callbacks have no owner that would take them away, unlike the events bound with `*this`.
// They hold a plain `this`, so they are emptied before the manager is dropped.
Routine SearchUIManager::End() {
    const Handle<SearchManager> search = SearchManager::Instance();
    search->_ClearSearchButtonList = {};
    search->_CreateSearchButtonList = {};
    Runtime::Current().Drop<SearchUIManager>(); // with what it has bound
    co_await NextFrame();
}

void SearchUIManager::FollowModel() {
    ModelUIManager::s_Instance()->OnRoomNeeded.Add(*this, [this](unsigned sides, bool isNeeded) {
        // `sides` is a set of bits; a call without this one leaves the panel as it is.
        if (sides & ModelUIManager::BesideRight)
            searchPanel->MakeRoom(isNeeded);
    });
    AnatomyModule::Instance()->OnFunctionSwitched.Add(*this, [this](const std::string&, bool isOn) {
        if (!isOn)
            return;
        // The old rows go with each function that is switched on, but the search is repeated only
        // in the mode of the whole model.
        ClearSearchButtonList();
        if (AnatomyModule::Instance()->ModelMode() == ModelModes::Model)
            SearchManager::Instance()->RefreshSearch(); // what the field still asks for
    });
    AnatomyModule::Instance()->OnModelReset.Add(*this, [this] {
        if (!_field->IsEditing()) // else somebody in the room has reset it, and the user goes on typing
            _field->SetText("");
    });
    const Handle<LanguagesController> languages = LanguagesController::Instance();
    languages->_SetPrimaryLanguage.Add(*this, [this] {
        searchPanel->FitOptions();
        searchPanel->_List->Refresh();
        // Rows in `_found` are translated as they are shown, so a refresh is enough for them. The
        // message and the texts in `_elsewhere` are stored ready-made, so they are asked for
        // again.
        if (searchPanel->_Message->Object().IsActive() || !_elsewhere.empty())
            TellWhereElse();
    });
    languages->OnAddedTextsShown.Add(*this, [this] { searchPanel->_List->Refresh(); });
}

void SearchUIManager::CreateTitles() {
    const LabelData& header = Data()._HeaderTextSettings;
    const struct {
        SearchPanel::Rect place;
        const char* text;
        int size;
        bool isOnHeader;
    } titles[] = {{searchPanel->_PanelTitlePosition, "QX0009", header._FontSize, false},
                  {searchPanel->_SearchSettingsTitlePosition, "Search Settings ", 16, true}};
    for (const auto& [place, text, size, isOnHeader] : titles)
        AppUIManager::Instance()->CreateTextLabel(Data()._LabelTemplate, *place->Parent(), text,
                                                  LabelData(header._FontStyle, size, header._Alignment),
                                                  place, text, KeepPainted, isOnHeader);
}

void SearchUIManager::CreateField() {
    const SearchPanel::Rect place = searchPanel->_SearchUserInputPosition;
    AppUIManager::Instance()->CreateInputfieldItem(
        Data()._InputfieldTemplate, *place->Parent(), "", [this](const std::string&) { Type(); }, place,
        [this](InputFieldInfo& field) {
            // Kept for `Type`, the clear button, the reset of the model and the fading, which all
            // read or set the text later.
            _field = field._InputField;
            FillField(field);
            KeepPainted(field);
        },
        "QX0055", false, true);
}

void SearchUIManager::FillField(const InputFieldInfo& field) {
    AnchoredRect& text = *field._InputFieldText->Area().ParentRect();
    // Only the sides move, the heights stay. The right offset is taken over from the rectangle of
    // the group toggle, which presumes that both are measured from the same edge.
    text.SetOffsetMin({50, text.OffsetMin().y});
    text.SetOffsetMax({field._ToggleGroupsRect->OffsetMin().x, text.OffsetMax().y}); // before its buttons

    constexpr float IconMargin = 4;
    AppUIManager& elements = *AppUIManager::Instance();
    Transform& area = field._InputField->Transform();
    elements.CreateIconToggle(
        Data()._MenuToggleTemplate, area, "I0044", "", ItemStatus::Active,
        [](bool areGroupsListed) {
            // Turned on means that groups are listed, hence the negation. The option "Parts Only"
            // writes the same flag without it, so whichever was switched last counts.
            SearchManager::Instance()->_OnlyParts = !areGroupsListed;
            SearchManager::Instance()->RefreshSearch();
        },
        field._ToggleGroupsRect,
        [](MenuToggleInfo& groups) {
            KeepPainted(groups);
            for (const Handle<Image>& icon : {groups._Icon, groups._Checkmark})
                ElementParts::FillWith(*icon, IconMargin);
            groups._Toggle->SetIsOn(true);
        });
    elements.CreateIconButton(
        Data()._MenuButtonTemplate, area, "I0116", "", ItemStatus::Active, [this] { _field->SetText(""); },
        field._ClearAllButtonRect,
        [](MenuButtonInfo& clear) {
            KeepPainted(clear);
            ElementParts::FillWith(*clear._Icon, IconMargin);
        });
    elements.CreateImageItem(Data()._ItemImageTemplate, area, "I0062", searchPanel->_SearchImagePosition,
                             KeepPainted);
}

void SearchUIManager::CreateOptions() {
    // Makes a listener for one flag of the search: it writes the new value first and searches
    // again after that, so that the rows match the flag. For `_DeepSearch`, turning the toggle on
    // stores true and repeats the search.
    const auto searchWith = [](bool SearchManager::* option) {
        return [option](bool isOn) {
            (*SearchManager::Instance()).*option = isOn;
            SearchManager::Instance()->RefreshSearch();
        };
    };
    const struct {
        SearchPanel::Toggle toggle;
        const char* text;
        Action<bool> set;
    } options[] = {{searchPanel->_PartOnly, "Parts Only", searchWith(&SearchManager::_OnlyParts)},
                   {searchPanel->_DeepSearch, "Deep Search", searchWith(&SearchManager::_DeepSearch)},
                   {searchPanel->_CameraFocus, "Camera Focus",
                    [](bool isOn) { FoundParts::Instance()->_focusCamera = isOn; }}};
    for (const auto& [toggle, text, set] : options) {
        ElementParts::SetText(toggle->Object().FindInChildren<Label>(Inactive::Include), text);
        toggle->OnValueChanged.Add(*this, set);
    }
    // Only now do the toggles have the texts that they are fitted to.
    searchPanel->FitOptions();
}

void SearchUIManager::CreateCloseButton() {
    const SearchPanel::Rect place = searchPanel->_SearchSettingsToggle;
    AppUIManager::Instance()->CreateIconButton(
        Data()._MenuButtonTemplate, *place->Parent(), "I0005", "", ItemStatus::Active,
        [this] {
            searchPanel->SetPanelActive(false, true);
            CloseSearch();
        },
        place, KeepPainted);
}

void SearchUIManager::FadeWhileUnused() {
    // Only the results fade; the head with the field is not part of this object.
    _focusFadePanel = searchPanel->_Found->Object().Add<FocusFadePanel>();
    // Where room for fingers is needed the results count as in the way at all times, with a mouse
    // only while they lie over something else. The captured handle is tested because the panel may
    // have gone.
    _focusFadePanel->IsInWay = [panel = searchPanel] {
        return FingerRoom::Current().IsNeeded() || // a mouse brings it back before it clicks
               (panel && panel->CoversOthers());
    };
    _focusFadePanel->IsBeforeThing = [](const Aim& aim) { return ModelPointer(aim).Hit().has_value(); };
    const Handle<HoverScrollingHandler> window = searchPanel->Object().Get<HoverScrollingHandler>();
    // Entering counts as use even with no results on show; there is just nothing to fade in then.
    window->HoverEnter.Add(*this, [this] {
        _isInUse = true;
        if (searchPanel->_Found->Object().IsActive())
            _focusFadePanel->FadeInThenOut();
    });
    // A finger that has gone may scroll on; with it, the search ends when something is chosen.
    if (!FingerRoom::Current().IsNeeded())
        window->HoverExit.Add(*this, [this] { _isInUse = false; });
    // Who still types wants to read what he finds.
    _focusFadePanel->StaysWhile = [self = Handle(this)] {
        return self && (self->_isInUse || self->_field->IsEditing());
    };
}

// Runs at each change of the text. The list is emptied first, so a text that has become too short
// leaves no rows of the longer one behind.
void SearchUIManager::Type() {
    ClearSearchButtonList();
    const std::string text = _field->Text(); // without what the field has dropped
    const Handle<SearchManager> search = SearchManager::Instance();
    if (SearchManager::IsLongEnough(text))
        CreateSearchButtonList(search->Search(text));
    else
        search->ClearSearchString();
}

void SearchUIManager::CreateSearchButtonList(const SearchManager::Items& results) {
    _found.clear();
    _elsewhere.clear();
    for (const auto& [id, item] : results)
        _found.push_back(item);
    // Sorted before any row is shown, because from then on the index of a row is its place in this
    // vector.
    std::ranges::sort(_found, [](const SearchItem& a, const SearchItem& b) { return a.CompareTo(b) < 0; });
    if (_found.empty())
        TellWhereElse();
    else
        ShowRows(_found.size());
    // There is none where the window has a close button.
    if (_focusFadePanel)
        _focusFadePanel->FadeInThenOut();
}

// The list gets all rows, the window only the height of the first `MAX_ITEMS`: with 25 found it is
// ten steps high and the rest scrolls, with 3 it is three.
void SearchUIManager::ShowRows(std::size_t count) {
    searchPanel->_List->Show(int(count), ITEM_BUTTON_HEIGHT);
    searchPanel->ShowResults(SearchPanel::Results::Some,
                             float(std::min(int(count), MAX_ITEMS)) * LongList::StepOf(ITEM_BUTTON_HEIGHT));
}

// Comes after a search without results, and again when the language changes. Places under which
// the name is known elsewhere take the list; only without them does the message appear.
void SearchUIManager::TellWhereElse() {
    constexpr float Margins = 12;
    const std::string text(Trimmed(_field->Text()));
    _elsewhere = PlacesOfName(text);
    if (!_elsewhere.empty())
        return ShowRows(_elsewhere.size());
    searchPanel->_List->Show(0, ITEM_BUTTON_HEIGHT);
    Label& message = *searchPanel->_Message;
    // The text has been trimmed, so a space can only stand between words: "left kidney" gets the
    // hint that one word is enough, "kidney " does not.
    const bool areSeveral = text.find(' ') != text.npos;
    message.SetText(Translated(areSeveral ? OneWordIsEnough : "Nothing found"));
    // The height is asked for after the text is set, as it depends on it. It is never less than
    // one row, and a long translation gets more.
    searchPanel->ShowResults(SearchPanel::Results::Nothing, std::max(LongList::StepOf(ITEM_BUTTON_HEIGHT),
                                                                     message.PreferredHeight() + Margins));
}

void SearchUIManager::ClearSearchButtonList() {
    constexpr float HeightOfNone = 20;
    // Can be called from outside even if `Begin` has found no panel.
    if (!searchPanel)
        return;
    _found.clear();
    _elsewhere.clear();
    searchPanel->_List->Show(0, ITEM_BUTTON_HEIGHT);
    searchPanel->ShowResults(SearchPanel::Results::None, HeightOfNone);
}

// Rows are used again while the list scrolls, so this must set everything that may differ from the
// row's last use.
void SearchUIManager::ShowRow(SearchRow& row, int index) {
    // A new row has index -1 and is bound just this once. The listener reads the index at the
    // click: a row that showed entry 2 and now shows 12 chooses 12.
    if (row.index < 0)
        row._Button->OnClicked.Add(*this, [this, row = Handle(&row)] { ChooseRow(row->index); });
    row.index = index;
    const bool isFound = !_found.empty();
    const Elsewhere place = isFound ? Elsewhere() : _elsewhere[std::size_t(index)];
    // A place has either a part, whose item id is used, or just a view, which then serves as the
    // id.
    const std::string id = isFound                ? _found[std::size_t(index)].Id
                           : place.partId.empty() ? place.view
                                                  : ItemIdOf(place.partId);
    const AppUIManager& icons = *AppUIManager::Instance();
    // The first two characters of the id choose the icon: an id beginning with "AB" gets "ISAB".
    row._Icon->SetSprite(icons.GetWhiteIcon("IS" + id.substr(0, 2)));
    row._GroupIcon->SetSprite(icons.GetWhiteIcon("I0044"));
    row._GroupIcon->Object().SetActive(isFound && !_found[std::size_t(index)].IsPart());
    row._Name->SetText(isFound ? Translated(PartIdOf(id)) : place.text);
    constexpr float Gap = 13;
    const AnchoredRect& groupIcon = row._GroupIcon->Area();
    AnchoredRect& name = *row._Name->Area().ParentRect();
    // A found part keeps the space of the group icon though it is hidden, so all found names line
    // up. With the icon at 40 and 20 wide they begin at 73, a place elsewhere at 40.
    const float room = isFound ? groupIcon.Width() + Gap : 0; // a long way needs that of the second icon
    name.SetOffsetMin({groupIcon.AnchoredPosition().x + room, name.OffsetMin().y});
    ElementParts::LetScroll(row._Name);
}

void SearchUIManager::ChooseRow(int index) {
    // The id is copied, since choosing can switch functions, and that clears `_found` while the id
    // is still in use.
    if (index < int(_found.size()))
        return Choose(std::string(_found[std::size_t(index)].Id), _found[std::size_t(index)].IsPart());
    if (index >= int(_elsewhere.size()))
        return;                                             // the list may just have become shorter
    const Elsewhere place = _elsewhere[std::size_t(index)]; // leaving the systems clears it
    if (!place.partId.empty())
        return Choose(ItemIdOf(place.partId), true);
    // A place without a part is a view of the regions; these are switched on before the view is
    // asked for.
    ModelUIManager::s_Instance()->Switch("Regional", true);
    RegionalUIManager::Instance()->ShowView(place.view);
}

void SearchUIManager::Choose(const std::string& itemId, bool isPart) {
    // With fingers nothing is bound to the end of hovering, so this is the one place where the use
    // ends and the results may fade.
    if (FingerRoom::Current().IsNeeded())
        _isInUse = false;
    FoundParts::Instance()->SearchListener(itemId, isPart);
}

} // namespace Brantor::Anatomy
