/*
 * Builds the window from which the user picks an action, and decides when the window that plays it
 * may open. Begin loads the thumbnail addresses and the two lists, fills both windows and then
 * subscribes to the model's events. Pressing a row runs ShowCategory, which lists a system's
 * groups; pressing a sub-category replaces them with thumbnails, and pressing a thumbnail hands
 * the action to ActionsManager through Choose. The member currentid decides which thumbnail is
 * marked. _playerInitialized records that an action has been offered to the controls, and without
 * it they stay shut.
 */
#include "anatomy_ui/views/ActionsUIManager.h"

#include "anatomy/ActionsManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy_ui/shell/CanvasUIReferencesHolder.h"
#include "anatomy_ui/views/SystemNames.h"
#include "anatomy_ui/views/Thumbnails.h"
#include "core/content/RemoteContentLoader.h"
#include "engine/Log.h"
#include "engine/Runtime.h"
#include "multiuser/bus/NetworkManager.h"
#include "scenes/WorkSpaceSceneManager.h"
#include "ui/factory/AppUIManager.h"
#include "ui/languages/LanguagesController.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ui/windows/ItemBadges.h"

#include <algorithm>

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

constexpr const char* Skeleton = "S01";
// This category gets no row, yet it still takes up a position in the lists that ReadLists pairs.
constexpr const char* NotOffered = "S10";
// Serves both as the key of the row and as its icon. It is not among _actionCategories, so
// ShowCategory has to test for it separately.
constexpr const char* Favorites = "I0020";

} // namespace

Handle<ActionsUIManager> ActionsUIManager::Instance() {
    return Runtime::Current().Single<ActionsUIManager>();
}

Routine ActionsUIManager::Begin() {
    const Handle<CanvasUIReferencesHolder> windows = CanvasUIReferencesHolder::s_Instance();
    _actionsPanel = PanelOf<ActionsPanel>(windows->_ActionsPanel);
    actionControlsPanel = PanelOf<ActionControllsPanel>(windows->_ActionControlsPanel);
    // Without both windows nothing is loaded or subscribed, and the list of categories stays
    // empty.
    if (!_actionsPanel || !actionControlsPanel)
        co_return;
    // Filled by the callbacks below and parsed together afterwards, because categories and their
    // names are matched by position.
    std::string actions, names;
    co_await RemoteContentLoader::LoadAsset<std::string>(
        "Assets/Icons/AnimationThumbnails.xml",
        [this](const std::string& text) { _actionThumbnailsRemoteContent = ThumbnailAddresses(text); });
    co_await RemoteContentLoader::LoadAsset<std::string>("Assets/Animations2021/AnimationsList.xml",
                                                         [&](const std::string& text) { actions = text; });
    co_await RemoteContentLoader::LoadAsset<std::string>("Assets/AnimationCategoriesIds.xml",
                                                         [&](const std::string& text) { names = text; });
    ReadLists(actions, names);
    _actionsPanel->SetPanelActive(true, false);
    Languages::LanguagesController::Instance()->Translate(*_actionsPanel->_Message, "No favorites yet");
    // This has to come before CreateCategories, which shows the first category at once: SetLabelVR
    // drops the name as long as there is no label.
    if (_actionsPanel->_Header)
        CreateHeaderVR();
    else
        _actionsPanel->CreateArrow(*_actionsPanel->_MinimizeActionsTogglePosition,
                                   *_actionsPanel->_ActionPanelsContainer);
    CreateBackButton();
    CreateCategories();
    actionControlsPanel->SetPanelActive(true, false);
    actionControlsPanel->Fill();
    // Subscribed last, because the handlers use the windows, rows and title made above.
    FollowModel();
    // Both windows stay open while they are filled and until the frame has ended, and are closed
    // after that.
    co_await FrameEnd();
    _actionsPanel->ForceClosePanel(true);
    actionControlsPanel->ForceClosePanel(true);
}

// No member is used after the drop, since the object may be gone by then.
Routine ActionsUIManager::End() {
    Runtime::Current().Drop<ActionsUIManager>(); // with what it has bound
    co_await NextFrame();
}

// If either text can't be read, no category is added and the column holds just the row of
// favourites. When both fail, the log gives the reason for the actions.
void ActionsUIManager::ReadLists(const std::string& actions, const std::string& names) {
    ActionDataIndexing index;
    const Result<> read = index.LoadXMLFromString(actions), named = _names.LoadAnimationIdsFromXmls(names);
    if (!read || !named)
        return Log::Error("The list of actions: " + (read ? named : read).Why());
    ListAnimStructure = AnimationDataStructure::Of(index);
    // Pairs names and categories by index, up to the end of the shorter list. The index is stored
    // as the place because skipped entries would shift a plain count: for S01, S10, S02 the rows
    // get places 0 and 2, and S02 still finds its groups at _cat[2].
    for (std::size_t i = 0; i < std::min(_names.DataCategories.size(), ListAnimStructure._cat.size()); ++i) {
        if (_names.DataCategories[i] != NotOffered)
            _actionCategories.push_back({_names.DataCategories[i], i});
    }
}

void ActionsUIManager::FollowModel() {
    ActionsManager::Instance()->OnReset.Add(*this, [this] { ResetActionsUI(); });
    // Leaving the action mode closes the controls but keeps _playerInitialized, so coming back to
    // it opens them again for the same action.
    AnatomyModule::Instance()->_OnModeChange.Add(*this, [this](ModelModes mode) {
        EnableControlsPanel(mode == ModelModes::Action);
        ShowWhetherEmpty();
    });
    ActionsManager::Instance()->OnPartsChanged.Add(*this, [this] { ShowWhetherEmpty(); });
    // A loaded scene is followed whatever the user's role, unlike the two events below, which ask
    // for IsEntitled first.
    WorkSpaceSceneManager::Instance()->OnSceneLoadedNotifyUI.Add(*this, [this](const auto&) {
        FollowAction();
        if (!currentid.empty())
            _actionsPanel->GiveWay(); // as when the action was chosen
    });
    // Somebody else in the room may have chosen it.
    const Handle<NetworkManager> network = NetworkManager::Instance();
    const auto follow = [this, network] {
        if (network->IsEntitled())
            FollowAction();
    };
    ActionsManager::Instance()->OnActionSpawned.Add(*this, follow);
    // A change of role counts too, because an action that came while the user was not entitled was
    // ignored.
    network->OnRoleChanged.Add(*this, follow);
}

// Takes over ActionsManager's action in place of the local choice. If there is none, the marks are
// cleared but the controls are left as they are.
void ActionsUIManager::FollowAction() {
    currentid = ActionsManager::Instance()->_CachedActionId();
    MarkChosen();
    if (!currentid.empty())
        OfferControls(currentid);
}

// Asks ActionsManager and not currentid, which Choose sets on the press, before the action has
// been requested. The answer depends on the mode and on the action, so both events call this.
void ActionsUIManager::ShowWhetherEmpty() {
    if (_actionsPanel->_NoAction)
        _actionsPanel->_NoAction->SetActive(AnatomyModule::Instance()->ModelMode() == ModelModes::Action &&
                                            ActionsManager::Instance()->_CachedActionId().empty());
}

void ActionsUIManager::CreateHeaderVR() {
    AppUIManager::Instance()->CreateTextLabel(
        UIData()._LabelTemplate, *_actionsPanel->_Header->Parent(), "Actions", UIData()._HeaderTextSettings,
        _actionsPanel->_Header, "QX0006", [this](ItemTextInfo& text) { _vrTextLabel = text._LabelText; },
        true);
    const auto close = [] {
        AnatomyModule::Instance()->FunctionsListener("Actions", false);
        CanvasUIReferencesHolder::s_Instance()->_MainMenuPanel->OpenPanel(false);
    };
    const ActionsPanel::Rect place = _actionsPanel->_CloseActionsPosition;
    AppUIManager::Instance()->CreateIconButton(UIData()._MenuButtonTemplate, *place->Parent(), "I0005", "",
                                               ItemStatus::Active, close, place);
}

// Does nothing outside VR, where the label is null. The parts are translated at the time of the
// call and joined, as in "Actions - Skeleton" if those are the two texts.
void ActionsUIManager::SetLabelVR(const std::string& label) {
    if (_vrTextLabel)
        _vrTextLabel->SetText(Languages::Translated("QX0006") + " - " + Languages::Translated(label));
}

void ActionsUIManager::CreateBackButton() {
    const ActionsPanel::Rect place = _actionsPanel->_BackToSubCategoriesButtonRect;
    // The category is read when the button is pressed, not now, so it leads back to the system
    // listed last.
    _backButton = AppUIManager::Instance()->CreateIconButton(
        UIData()._MenuButtonTemplate, *place->Parent(), "I0005", "", ItemStatus::Active,
        [this] { ShowCategory(_currentCategoryID); }, place);
    AppUIManager::Instance()->CreateTextLabel(
        UIData()._LabelTemplate, *_actionsPanel->_SubcategoryTitlePosition->Parent(), "",
        UIData()._HeaderTextSettings, _actionsPanel->_SubcategoryTitlePosition, "",
        [this](ItemTextInfo& text) { _title = text._LabelText; });
}

void ActionsUIManager::CreateCategories() {
    // Set once before any group is made, because the sub-category buttons are placed by this rect.
    _actionsPanel->_SubCategoryRect->SetHeight(UIData()._VerticalItemSize);
    const auto create = [this](const std::string& category, const std::string& icon,
                               const std::string& label) -> MenuToggleInfo& {
        MenuToggleInfo& toggle = CreateRow(icon, label, [this, category](bool isOn) {
            if (isOn)
                ShowCategory(category);
        });
        _categoryToggles[category] = toggle;
        return toggle;
    };
    create(Favorites, Favorites, "QX0011")._Label->Object().SetActive(false); // everybody knows the star
    // The icon's id is the category's with an "I" in front: "S01" gives "IS01".
    for (const Category& category : _actionCategories)
        create(category.id, "I" + category.id, NameOfSystem(category.id));
    ShowFirstCategory();
}

MenuToggleInfo& ActionsUIManager::CreateRow(const std::string& icon, const std::string& label,
                                            Action<bool> onSwitch) {
    SceneObject& row = AppUIManager::Instance()->CreateMenuToggle(
        _actionsPanel->_RowTemplate, _actionsPanel->_actionCategoriesHolder->Transform(), icon, label,
        ItemStatus::Active, std::move(onSwitch), _actionsPanel->_ActionsCategoryRect);
    // The handle is dereferenced at once, so the created row must carry a MenuToggleInfo.
    MenuToggleInfo& toggle = *row.Get<MenuToggleInfo>();
    toggle._Toggle->SetGroup(_actionsPanel->_actionCategoriesHolder);
    return toggle;
}

// Clearing _playerInitialized keeps a later change to the action mode from opening the controls
// before another action is offered. Clearing currentid leaves the next thumbnails unmarked.
void ActionsUIManager::ResetActionsUI() {
    _playerInitialized = false;
    currentid.clear();
    EnableControlsPanel(false);
    ShowFirstCategory();
}

// Prefers S01 and otherwise takes the first category that was read. With no categories nothing is
// shown, not even the favourites.
void ActionsUIManager::ShowFirstCategory() {
    if (!_actionCategories.empty())
        ShowCategory(_categoryToggles.contains(Skeleton) ? Skeleton : _actionCategories.front().id);
}

void ActionsUIManager::ShowCategory(const std::string& category) {
    // An unknown id returns before anything on screen has changed. Past this check, system is
    // valid unless the favourites are meant, which the branch below relies on.
    const auto system = std::ranges::find(_actionCategories, category, &Category::id);
    if (system == _actionCategories.end() && category != Favorites)
        return;
    // Set without notifying, because the rows' own handlers call this method and would start it
    // again.
    for (const auto& [id, toggle] : _categoryToggles)
        toggle->SetIsOnWithoutNotify(id == category);
    DeleteActionButtons();
    if (category == Favorites)
        ShowFavorites();
    else
        CreateSubCategories(*system);
}

// Gives an empty name for a number outside the list: with three names, 2 gives the last one, while
// -1 and 3 give "".
std::string ActionsUIManager::NameOf(const Ids& names, std::int32_t number) const {
    return number >= 0 && std::size_t(number) < names.size() ? names[std::size_t(number)] : "";
}

void ActionsUIManager::CreateSubCategories(const Category& category) {
    // Remembered for the back button. ShowFavorites leaves it alone.
    _currentCategoryID = category.id;
    SetLabelVR(NameOfSystem(category.id));
    ClearSubCategoriesPanel();
    _actionsPanel->_ActionSubCategoriesScrollView->Object().SetActive(true);
    for (const CategoriesSet& group : ListAnimStructure._cat[category.place]._Cat)
        CreateGroup(group);
    _actionsPanel->_ActionSubCategoriesScrollView->SetPosition({0, 1});
}

void ActionsUIManager::CreateGroup(const CategoriesSet& group) {
    AnchoredRect& holder = *_actionsPanel->_actionSubCategoriesHolder;
    const std::string title = NameOf(_names.AnimationHeadersIds, group.MainCategoriesIndex);
    SceneObject& header = AppUIManager::Instance()->CreateTextLabel(
        _actionsPanel->_TitleTemplate, holder, title, UIData()._BodyTextSettings,
        _actionsPanel->_SubCategoriesTitlesRect, title);
    _currentActionSubcategories.push_back(header);
    for (const CategoriesSub& sub : group.SubCategories) {
        const std::string name = NameOf(_names.AnimationSubCategoryIds, sub.SubCategoryIndex);
        SceneObject& button = AppUIManager::Instance()->CreateMenuButton(
            _actionsPanel->_SubCategoryTemplate, holder, "", name, ItemStatus::Active,
            [this, ids = sub.AnimationIDs, name] { CreateActionButtons(ids, name); },
            _actionsPanel->_SubCategoryRect);
        _currentActionSubcategories.push_back(button);
    }
}

// Titles and buttons share one list, so this removes whole groups. The list is emptied as well, or
// the next call would destroy the same objects again.
void ActionsUIManager::ClearSubCategoriesPanel() {
    for (const Handle<SceneObject>& object : _currentActionSubcategories)
        object->Destroy();
    _currentActionSubcategories.clear();
}

// Expects the earlier thumbnails to be gone, because EnableActions adds to the list without
// clearing it. ShowCategory has removed them before the sub-category buttons appear.
void ActionsUIManager::CreateActionButtons(const Ids& actionsIDs, const std::string& categoryTitle) {
    Languages::LanguagesController::Instance()->Translate(*_title, categoryTitle);
    _backButton->SetActive(true);
    EnableActions(actionsIDs);
}

void ActionsUIManager::ShowFavorites() {
    Languages::LanguagesController::Instance()->Translate(*_title, "QX0011");
    SetLabelVR("QX0011");
    // The favourites have no sub-categories to go back to.
    _backButton->SetActive(false);
    EnableActions(ActionsManager::Instance()->_ActionsFavoriteIds());
    // Counts the thumbnails made, not the stored ids: if two favourites are stored and neither is
    // in ActionXmlFiles, the message still appears.
    _actionsPanel->_Message->Object().SetActive(_currentActionButtons.empty());
}

void ActionsUIManager::EnableActions(const Ids& actionsIDs) {
    ClearSubCategoriesPanel();
    _actionsPanel->_ActionSubCategoriesScrollView->Object().SetActive(false);
    _actionsPanel->_actionSubCategoriesActionButtonsScrollViewGO->SetActive(true);
    const Handle<ActionsManager> actions = ActionsManager::Instance();
    for (const std::string& id : actionsIDs) {
        if (!actions->ActionXmlFiles().contains(id)) // a star from other content
            continue;
        SceneObject& object = AppUIManager::Instance()->CreateItemButton(
            _actionsPanel->_ItemTemplate, *_actionsPanel->_actionSubCategoriesActionButtonsHolder, "", id,
            [this, id] { Choose(id); }, _actionsPanel->_ActionItemPosition);
        ItemButtonInfo& button = SetUpThumbnail(object, id, _actionThumbnailsRemoteContent);
        SizeBadges(button);
        // The star's handler just passes the new status on to ActionsManager; it does not rebuild
        // the thumbnails.
        CreateStar(_actionsPanel->_BadgeTemplate, button, actions->IsActionFavorite(id),
                   [id](bool isOn) { ActionsManager::Instance()->SetActionsFavoriteStatus(id, isOn); });
        _currentActionButtons.push_back({id, button});
    }
    // The new thumbnails know nothing of an earlier choice, so the mark is set again for the whole
    // list.
    MarkChosen();
    _actionsPanel->_ActionsScrollView->SetPosition({0, 1});
}

void ActionsUIManager::MarkChosen() {
    // Sets the border on every thumbnail, which also takes it off the one marked before.
    for (const Thumbnail& thumbnail : _currentActionButtons)
        thumbnail.button->_HoverBorder->Object().SetActive(thumbnail.action == currentid);
}

void ActionsUIManager::DeleteActionButtons() {
    for (const Thumbnail& thumbnail : _currentActionButtons)
        thumbnail.button->Object().Destroy();
    _currentActionButtons.clear();
    // Hidden whenever the list is cleared; ShowFavorites decides afterwards whether to show it
    // again.
    _actionsPanel->_Message->Object().SetActive(false);
    _actionsPanel->_actionSubCategoriesActionButtonsScrollViewGO->SetActive(false);
}

void ActionsUIManager::Choose(const std::string& action) {
    currentid = action;
    MarkChosen();
    _actionsPanel->GiveWay();
    // Asked at the press and kept for the callback. If it is false, the action is still requested,
    // but the controls are not offered from here.
    const bool mayControl = NetworkManager::Instance()->CheckNet();
    // The callback holds a handle and tests it, because the manager may have been dropped by the
    // time it runs.
    ActionsManager::Instance()->ActionsListener(action, [self = Handle(this), action, mayControl] {
        if (self && mayControl)
            self->OfferControls(action);
    });
}

void ActionsUIManager::OfferControls(const std::string& action) {
    // Set in whatever mode the model is. If that isn't the action mode yet, the controls stay shut
    // here and the handler of _OnModeChange opens them later.
    _playerInitialized = true;
    actionControlsPanel->UpdateActionTitle(action);
    EnableControlsPanel(AnatomyModule::Instance()->ModelMode() == ModelModes::Action);
}

void ActionsUIManager::EnableControlsPanel(bool status) {
    const bool isOpen = status && _playerInitialized;
    // Skips the call if the window is already in the wanted state. The status alone is not enough:
    // true with no action offered still means closed.
    if (actionControlsPanel && actionControlsPanel->IsPanelActive() != isOpen)
        actionControlsPanel->SetPanelActive(isOpen, false);
}

} // namespace Brantor::Anatomy
