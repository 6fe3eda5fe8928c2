/*
 * Builds the search window and turns typed text into a sorted list of results, from which one can
 * be chosen. Typing, or a callback from SearchManager, fills _found, and the rows of the list are
 * drawn from it by index. A choice is carried out here and shared with the room; a choice received
 * from the room enters at SearchListener and takes the same path without being shared again. That
 * path loads the parts, puts them in place and, if wanted, focuses the camera on them afterwards.
 */
#include "anatomy_ui/SearchUIManager.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/ItemIds.h"
#include "anatomy_ui/CanvasUIReferencesHolder.h"
#include "core/Platform.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "core/util/LerpFunctions.h"
#include "engine/Runtime.h"
#include "interaction/CameraController.h"
#include "interaction/GroupSelection.h"
#include "interaction/IFocusable.h"
#include "interaction/SelectionController.h"
#include "multiuser/bus/RoomActions.h"
#include "ui/factory/AppUIManager.h"
#include "ui/factory/ElementParts.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/LoadingUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ui/widgets/HoverScrollingHandler.h"

#include <algorithm>

using namespace Engine;
using Brantor::Scheduling::Coroutines::CoroutineInvoker;
using Languages::LanguagesController;

namespace Brantor::Anatomy {

namespace {

const UIInitializationSettings& Data() { return UIData(); }

/// What is shown for an item; none for one that nobody knows.
std::vector<std::string> PartsOf(const std::string& itemId, bool isPart) {
    // A part must be known under its part id, while a group is looked up by the unchanged item id.
    // Of a group only the collected ids are used; the names are just demanded by the call. An
    // empty result makes SearchListener stop before it loads anything.
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    const std::string partId = PartIdOf(itemId);
    if (isPart)
        return data->_partInfos.contains(partId) ? std::vector{partId} : std::vector<std::string>();
    std::vector<std::string> names, ids;
    if (const ChildrenDataIdsList* group = data->DataIdChildrenDict.Find(itemId))
        GroupSelection::ShowTheSelectedObjectList(group->dataname, names, ids);
    return ids;
}

Routine BringCameraHome() {
    const Handle<CameraController> camera = CameraController::s_Instance();
    return LerpFunctions::LerpVector3(camera->_CameraDestination, camera->_CameraStartPos(), 0.5f,
                                      [camera](const Vector3& place) {
                                          // The movement lasts half a second, and the camera may
                                          // disappear meanwhile, so its handle is tested at each
                                          // step.
                                          if (camera)
                                              camera->SetCameraPosition(place);
                                      });
}

/// Shows the part in front of the camera before it takes its place. What is remembered of the part doesn't
/// change meanwhile.
Routine SearchPartSmoothDamp(Handle<Transform> part, Vector3 destination) {
    constexpr float Distance = 0.5f;
    const Transform& camera = CameraController::s_Instance()->_CameraRef->Transform();
    // Placed in world space, half a unit along the camera's view direction, but later moved to a
    // local position, as that is what PartInfo holds. Part and destination are taken by value
    // because the coroutine still needs them after the caller has returned.
    part->SetPosition(camera.Position() + camera.Rotation() * Vector3(0, 0, Distance));
    co_await Seconds(2);
    if (part)
        co_await LerpFunctions::LerpLocalPosition(part, destination, 0.5f);
}

/// The first one, if it is there.
void FocusOnItem(const std::vector<std::string>& ids) {
    // Needs at least one id, which SearchListener ensures. For a group, just its first part gets
    // the focus and nothing is selected.
    const Handle<SceneObject> first = AnatomyDataManager::Instance()->SpawnedObject(ids.front());
    if (const Handle<IFocusable> part = GetFrom<IFocusable>(first))
        part->ToggleFocus(true);
    if (ids.size() == 1)
        SelectionController::Select(ids.front());
}

Routine FocusLater(Action<> focus) {
    // Longer than the 2.5 seconds SearchPartSmoothDamp needs for a single part, 2 of waiting and
    // 0.5 of moving. If both start together, the part is in place when the focus comes.
    co_await Seconds(3);
    focus();
}

} // namespace

Handle<SearchUIManager> SearchUIManager::Instance() { return Runtime::Current().Single<SearchUIManager>(); }

// The controls are built first, as the callbacks set after the next frame write to the list.
// Without a panel nothing is bound at all. Outside VR the results fade, in VR there is a button to
// close the window instead, so _focusFadePanel stays empty there. Clearing at the end gives the
// window its state for no results.
Routine SearchUIManager::Begin() {
    searchPanel = PanelOf<SearchPanel>(CanvasUIReferencesHolder::s_Instance()->_SearchPanel);
    if (!searchPanel)
        co_return;
    CreateTitles();
    CreateField();
    CreateOptions();
    if (Platform::Current()._IsVR())
        CreateCloseButton();
    else
        FadeWhileUnused();
    MakeRoom(false);
    searchPanel->_List->OnShowRow = [this](SceneObject& row, int index) {
        ShowRow(*row.Get<SearchRow>(), index);
    };
    co_await NextFrame();
    const Handle<SearchManager> search = SearchManager::Instance();
    search->_ClearSearchButtonList = [this] { ClearSearchButtonList(); };
    search->_CreateSearchButtonList = [this](const SearchManager::Items& found) {
        CreateSearchButtonList(found);
    };
    FollowOthers();
    ClearSearchButtonList();
}

// Both callbacks hold a plain pointer to this manager, so they are emptied before it is dropped. A
// focus still waiting is stopped too. After Drop no member may be touched any more.
Routine SearchUIManager::End() {
    const Handle<SearchManager> search = SearchManager::Instance();
    search->_ClearSearchButtonList = {};
    search->_CreateSearchButtonList = {};
    _focusing.Stop();
    Runtime::Current().Drop<SearchUIManager>(); // with what it has bound
    co_await NextFrame();
}

void SearchUIManager::FollowOthers() {
    FollowAction(*this, RoomActions::SearchResult,
                 [this](const std::string& id, bool isPart) { SearchListener(id, isPart); });
    const Handle<LanguagesController> languages = LanguagesController::Instance();
    // A new primary language changes the width of the option texts, so they are measured again
    // before the rows are refreshed. Added texts concern just the rows here.
    languages->_SetPrimaryLanguage.Add(*this, [this] {
        searchPanel->FitOptions();
        searchPanel->_List->Refresh();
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
            // Kept first, since Type, the button that clears the text and the fading all reach the
            // field through _field.
            _field = field._InputField;
            FillField(field);
            KeepPainted(field);
        },
        "QX0055", false, true);
}

void SearchUIManager::FillField(const InputFieldInfo& field) {
    AnchoredRect& text = *field._InputFieldText->Area().ParentRect();
    // Leaves margins of 50 on the left and 75 on the right. If the area is stretched across a
    // field 300 wide, 175 remain for the text.
    text.SetOffsetMin({50, text.OffsetMin().y});
    text.SetOffsetMax({-75, text.OffsetMax().y});

    constexpr float IconMargin = 4;
    AppUIManager& elements = *AppUIManager::Instance();
    Transform& area = field._InputField->Transform();
    // The toggle says whether groups are listed, while the search asks for parts only, hence the
    // negation: switched on, it sets _OnlyParts to false. The flag has to be set before the search
    // is refreshed.
    elements.CreateIconToggle(
        Data()._MenuToggleTemplate, area, "I0044", "", ItemStatus::Active,
        [](bool areGroupsListed) {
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
    // Makes a handler for one flag of SearchManager, given as a pointer to member. The flag is
    // written before the refresh. Camera Focus has a handler of its own without a refresh, because
    // it changes what happens after a choice and not what is found.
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
                   {searchPanel->_CameraFocus, "Camera Focus", [this](bool isOn) { _focusCamera = isOn; }}};
    for (const auto& [toggle, text, set] : options) {
        ElementParts::SetText(toggle->Object().FindInChildren<Label>(), text);
        toggle->OnValueChanged.Add(*this, set);
    }
    // Measures the texts, so it has to come after they are set.
    searchPanel->FitOptions();
}

void SearchUIManager::CreateCloseButton() {
    const SearchPanel::Rect place = searchPanel->_SearchSettingsToggle;
    AppUIManager::Instance()->CreateIconButton(
        Data()._MenuButtonTemplate, *place->Parent(), "I0005", "", ItemStatus::Active,
        [this] { CloseSearch(); }, place, KeepPainted);
}

void SearchUIManager::FadeWhileUnused() {
    _focusFadePanel = searchPanel->_Found->Object().Add<FocusFadePanel>();
    const Handle<HoverScrollingHandler> window = searchPanel->Object().Get<HoverScrollingHandler>();
    // Hovering brings the results back, if there are any. On phones _isInUse then stays true until
    // Choose resets it, as no exit is bound there.
    window->HoverEnter.Add(*this, [this] {
        _isInUse = true;
        if (!_found.empty())
            _focusFadePanel->FadeInThenOut();
    });
    // A finger that has gone may scroll on; with it, the search ends when something is chosen.
    if (!Platform::Current()._IsMobile())
        window->HoverExit.Add(*this, [this] { _isInUse = false; });
    // Who still types wants to read what he finds.
    _focusFadePanel->StaysWhile = [self = Handle(this)] {
        // Holds a handle instead of a plain pointer, so that the panel can still ask when the
        // manager has gone; the answer is then no.
        return self && (self->_isInUse || self->_field->IsEditing());
    };
}

void SearchUIManager::MakeRoom(bool isNeeded) {
    if (searchPanel)
        searchPanel->MakeRoom(isNeeded);
}

void SearchUIManager::Type() {
    // Emptied first, so a text that is too short leaves no old results behind.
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
    for (const auto& [id, item] : results)
        _found.push_back(item);
    // Sorted before the list is shown, because rows find their item by its index in _found.
    std::ranges::sort(_found, [](const SearchItem& a, const SearchItem& b) { return a.CompareTo(b) < 0; });
    if (_found.empty())
        return ClearSearchButtonList();
    const int count = int(_found.size());
    // The list is told the full count, but the window grows with at most MAX_ITEMS rows. Three
    // results take three times ITEM_BUTTON_HEIGHT, if MAX_ITEMS is no smaller.
    searchPanel->_List->Show(count, ITEM_BUTTON_HEIGHT);
    searchPanel->ShowResults(SearchPanel::Results::Some,
                             float(std::min(count, MAX_ITEMS) * ITEM_BUTTON_HEIGHT));
    if (_focusFadePanel)
        _focusFadePanel->FadeInThenOut();
}

void SearchUIManager::ClearSearchButtonList() {
    constexpr float HeightOfNone = 20;
    if (!searchPanel)
        return;
    _found.clear();
    searchPanel->_List->Show(0, ITEM_BUTTON_HEIGHT);
    searchPanel->ShowResults(SearchPanel::Results::None, HeightOfNone);
}

void SearchUIManager::ShowRow(SearchRow& row, int index) {
    // Rows are used again for other items, so the handler is added just once, while the index is
    // still -1, and reads the index when clicked. A row first shown for item 0 and later for item
    // 12 chooses item 12. The index must therefore be assigned after this test.
    if (row.index < 0)
        row._Button->OnClicked.Add(*this, [this, row = Handle(&row)] {
            // Choose gets a copy, which stays valid if _found is changed while the choice is
            // carried out.
            if (row->index < int(_found.size())) // the list may just have become shorter
                Choose(SearchItem(_found[std::size_t(row->index)]));
        });
    row.index = index;
    const SearchItem& item = _found[std::size_t(index)];
    const AppUIManager& icons = *AppUIManager::Instance();
    // The first two characters of the id pick the icon: an id beginning with "AB" gives "ISAB".
    row._Icon->SetSprite(icons.GetWhiteIcon("IS" + item.Id.substr(0, 2)));
    row._GroupIcon->SetSprite(icons.GetWhiteIcon("I0044"));
    row._GroupIcon->Object().SetActive(!item.IsPart());
    row._Name->SetText(Languages::Translated(PartIdOf(item.Id)));
    ElementParts::LetScroll(row._Name);
}

void SearchUIManager::Choose(const SearchItem& item) {
    if (Platform::Current()._IsMobile())
        _isInUse = false;
    // Carried out here directly, then sent, so that the others run SearchListener for themselves.
    SearchListener(item.Id, item.IsPart());
    ShareAction(RoomActions::SearchResult, item.Id, item.IsPart());
}

void SearchUIManager::SearchListener(const std::string& SearchPartID, bool isPart) {
    const Ids ids = PartsOf(SearchPartID, isPart);
    // Has to come before the loading screen, which is taken away again when the parts have been
    // displayed.
    if (ids.empty())
        return;
    LoadingUIManager::Instance()->EnableLoadingScreen(true);
    DisplayPartsOnSearch(ids);
}

void SearchUIManager::DisplayPartsOnSearch(const Ids& ids) {
    // Decided once per choice; switching Camera Focus while the parts load has no effect on this
    // one.
    const bool focuses = _focusCamera && !Platform::Current()._IsVR();
    const bool isSingle = ids.size() == 1;
    if (focuses)
        CoroutineInvoker::Instance()->EnlistSequenceFeature(BringCameraHome());
    // Selecting is wrapped to run without echo, since the room has been told of the search result
    // itself. For a group it does nothing.
    const Action<> select = NetworkManager::Instance()->WithoutEcho([isSingle, ids] {
        if (isSingle)
            SelectionController::Select(ids.front());
    });
    // A single part is first shown before the camera and then moves to its place; parts of a group
    // are put there at once. Selecting follows here because the object now exists.
    const auto place = [isSingle, select](SceneObject& object, const PartInfo& info, int) {
        if (isSingle)
            CoroutineInvoker::Instance()->Start(
                SearchPartSmoothDamp(object.Transform(), info._LocalPosition));
        else
            object.Transform().SetLocalPosition(info._LocalPosition);
        select();
    };
    const Action<> focus = NetworkManager::Instance()->WithoutEcho([ids] { FocusOnItem(ids); });
    // The loading screen is taken away first, even if the manager has gone meanwhile. The focus is
    // wrapped like the selection, as FocusOnItem may select too.
    const auto finish = [self = Handle(this), focuses, focus] {
        LoadingUIManager::Instance()->EnableLoadingScreen(false);
        if (!self || !focuses)
            return;
        self->_focusing.Stop(); // the last choice counts
        self->_focusing = CoroutineInvoker::Instance()->Start(FocusLater(focus));
    };
    SearchManager::Instance()->DisplayParts(ids, finish, place);
    select(); // when it is there already
}

} // namespace Brantor::Anatomy
