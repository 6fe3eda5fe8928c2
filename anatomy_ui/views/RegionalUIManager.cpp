/*
 * Fills the regional window with category toggles and, for the chosen category, a list of
 * thumbnail buttons. Begin sorts the views by body system, builds the toggles and then subscribes
 * to RegionalManager. Each change of list goes through ShowCategory, which sets the toggles,
 * destroys the old buttons and makes new ones, recorded in _currentRegionalButtons. A click leaves
 * through Choose; the border moves only when OnViewOpens comes in and sets _chosen.
 */
#include "anatomy_ui/views/RegionalUIManager.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy/RegionalManager.h"
#include "anatomy_ui/shell/CanvasUIReferencesHolder.h"
#include "anatomy_ui/views/SystemNames.h"
#include "anatomy_ui/views/Thumbnails.h"
#include "anatomy_ui/views/VrPanelWithArrows.h"
#include "core/Platform.h"
#include "core/content/RemoteContentLoader.h"
#include "engine/Runtime.h"
#include "ui/factory/AppUIManager.h"
#include "ui/languages/LanguagesController.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ui/windows/ItemBadges.h"

#include <algorithm>
#include <utility>

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

// Both the key of this toggle in _categoryToggles and its icon. It can't clash with a body system,
// since those keys begin with "S".
constexpr const char* Favorites = "I0020";

/// Empty for a name that is too short to tell.
std::string CategoryOf(const std::string& view) { return view.size() < 2 ? "" : "S" + view.substr(0, 2); }

} // namespace

Handle<RegionalUIManager> RegionalUIManager::Instance() {
    return Runtime::Current().Single<RegionalUIManager>();
}

Routine RegionalUIManager::Begin() {
    _regionalPanel = PanelOf<RegionalPanel>(CanvasUIReferencesHolder::s_Instance()->_RegionalPanel);
    // Without a panel nothing is built or subscribed.
    if (!_regionalPanel)
        co_return;
    // Waits for the addresses, because CreateCategories below already makes the first thumbnails
    // and these are looked up in this map.
    co_await RemoteContentLoader::LoadAsset<std::string>(
        "Assets/Icons/RegionalThumbnails.xml",
        [this](const std::string& text) { _regionalThumbnailsRemoteContent = ThumbnailAddresses(text); });
    // Has to come before CreateCategories, which makes toggles only for the categories found here.
    ListViews();
    _regionalPanel->SetPanelActive(true, false);
    Languages::LanguagesController::Instance()->Translate(*_regionalPanel->_Message, "No favorites yet");
    // A panel with a header gets a title and a close button, any other an arrow.
    if (_regionalPanel->_Header)
        CreateHeaderVR();
    else
        _regionalPanel->CreateArrow(*_regionalPanel->_CloseRegionalTogglePosition,
                                    *_regionalPanel->_RegionalPanel);
    CreateCategories();
    FollowModel();
    // The panel stays active while it is being filled and is closed once this frame has ended.
    co_await FrameEnd();
    _regionalPanel->ForceClosePanel(true);
}

Routine RegionalUIManager::End() {
    // Begin may have left without a panel, and DestroyRegionalButtons uses it unchecked.
    if (_regionalPanel)
        DestroyRegionalButtons();
    Runtime::Current().Drop<RegionalUIManager>(); // with what it has bound
    co_await NextFrame();
}

void RegionalUIManager::ListViews() {
    for (const View& view : RegionalManager::Instance()->_regionalXmlFiles) {
        // A view "0312" goes under "S03"; a name of fewer than two characters has no category and
        // is left out. Within a category the order of the files is kept.
        if (const std::string category = CategoryOf(view.name); !category.empty())
            _regionalCategories[category].push_back(view);
    }
}

// Runs before CreateCategories, so that _vrTextLabel is there when the first category writes its
// name into the title.
void RegionalUIManager::CreateHeaderVR() {
    AppUIManager::Instance()->CreateTextLabel(
        UIData()._LabelTemplate, *_regionalPanel->_Header->Parent(), "Regional", UIData()._HeaderTextSettings,
        _regionalPanel->_Header, "QX0005", [this](ItemTextInfo& text) { _vrTextLabel = text._LabelText; },
        true);
    // Captures nothing: both receivers are looked up at the click.
    const auto close = [] {
        AnatomyModule::Instance()->FunctionsListener("Regional", false);
        CanvasUIReferencesHolder::s_Instance()->_MainMenuPanel->OpenPanel(false);
    };
    const RegionalPanel::Rect place = _regionalPanel->_CloseRegionalTogglePosition;
    AppUIManager::Instance()->CreateIconButton(UIData()._MenuButtonTemplate, *place->Parent(), "I0005", "",
                                               ItemStatus::Active, close, place);
}

/// With what the thumbnails have in common.
void RegionalUIManager::SetLabelVR(const std::string& label) {
    const Handle<Languages::LanguagesController> languages = Languages::LanguagesController::Instance();
    // There is a label only where CreateHeaderVR has run; elsewhere the call does nothing, so
    // callers needn't ask.
    if (_vrTextLabel)
        _vrTextLabel->SetText(languages->ReturnTranslationofId("QX0005") + " - " +
                              languages->ReturnTranslationofId(label));
}

AnchoredRect& RegionalUIManager::GetRegionalPanel() {
    // With 15 children on the last page, the 16th thumbnail gets a new page. Outside VR one holder
    // takes them all.
    constexpr std::size_t MostOnPage = 15;
    RegionalPanel::Rect page = _regionalPanel->_RegionalButtonHolder;
    if (!Platform::Current()._IsVR())
        return *page;
    // Pages are filled one after the other, so only the last can have room.
    if (!_VrRegionalPanels.empty())
        page = _VrRegionalPanels.back();
    if (page->Children().size() < MostOnPage)
        return *page;
    SceneObject& further =
        _regionalPanel->_RegionalButtonHolderTemplate.Instantiate(Runtime::Current().Scene(), page->Parent());
    // Recorded so that DestroyRegionalButtons removes it. The first page belongs to the panel,
    // isn't listed here and stays.
    _VrRegionalPanels.push_back(AsRect(&further.Transform()));
    return *_VrRegionalPanels.back();
}

void RegionalUIManager::CreateCategories() {
    // The listener takes its own copy of the category, as it outlives the reference passed in.
    const auto create = [this](const std::string& category, const std::string& icon,
                               const std::string& label) -> MenuToggleInfo& {
        MenuToggleInfo& toggle = CreateRow(icon, label, [this, category](bool isOn) {
            // Switching off needs no work, since ShowCategory sets all the toggles and replaces
            // the list.
            if (isOn)
                ShowCategory(category);
        });
        toggle._Toggle->SetGroup(_regionalPanel->_RegionalSystemToggleHolder);
        _categoryToggles[category] = toggle;
        return toggle;
    };
    create(Favorites, Favorites, "QX0011")._Label->Object().SetActive(false); // everybody knows the star
    // The toggles follow the order of _systemInfos, and a system without views gets none.
    for (const auto& [id, system] : AnatomyDataManager::Instance()->_systemInfos) {
        if (!_regionalCategories.contains(id))
            continue;
        create(id, "I" + id, NameOfSystem(id));
        // Stays empty if no system has views; ShowCategory then finds nothing and leaves the list
        // empty.
        if (_firstCategory.empty())
            _firstCategory = id;
    }
    CreateDivider();
    // Is neither in the group nor in _categoryToggles, so choosing a category doesn't touch it.
    _mergeToggle =
        CreateRow("I0070", "QX0413", [](bool isOn) { RegionalManager::Instance()->MergeListener(isOn); });
    // Comes last, as it sets every toggle in _categoryToggles.
    ShowCategory(_firstCategory);
}

MenuToggleInfo& RegionalUIManager::CreateRow(const std::string& icon, const std::string& label,
                                             Action<bool> onSwitch) {
    SceneObject& row = AppUIManager::Instance()->CreateMenuToggle(
        _regionalPanel->_RowTemplate, _regionalPanel->_RegionalSystemToggleHolder->Transform(), icon, label,
        ItemStatus::Active, std::move(onSwitch), _regionalPanel->_RegionalCategoryRect);
    return *row.Get<MenuToggleInfo>();
}

void RegionalUIManager::CreateDivider() {
    constexpr float Height = 17;
    SceneObject& divider = _regionalPanel->_DividerTemplate.Instantiate(
        Runtime::Current().Scene(), &_regionalPanel->_RegionalSystemToggleHolder->Transform());
    AsRect(&divider.Transform())->SetSize({_regionalPanel->_RegionalCategoryRect->Width(), Height});
}

void RegionalUIManager::FollowModel() {
    if (const auto pages = _regionalPanel->Object().FindInChildren<VrPanelWithArrows>(Inactive::Include))
        OnThumbnailsCreated.Add(*pages, [pages] { pages->ManagePanelsAndArrowsWithDelay(); });
    const Handle<RegionalManager> regional = RegionalManager::Instance();
    regional->OnReset.Add(*this, [this] { ResetRegionalUI(); });
    // Set without notifying, or the toggle would call MergeListener again for a switch that has
    // already happened.
    regional->OnMergeSwitched.Add(
        *this, [this, regional] { _mergeToggle->SetIsOnWithoutNotify(regional->IsMergeOn()); });
    regional->OnViewOpens.Add(*this, [this, regional](Gender) {
        // Taken from the manager and not from the click, so a view opened from elsewhere is marked
        // too.
        _chosen = regional->_CurrentTextAssetName;
        MarkChosen();
    });
    // Choose raises this event after each choice.
    regional->OpenRegionalMobile.Add(*this, [this] { _regionalPanel->GiveWay(); });
}

void RegionalUIManager::ResetRegionalUI() {
    // Cleared before the list is rebuilt, because EnableRegionalButtons compares each new button
    // with it.
    _chosen.clear();
    _mergeToggle->SetIsOnWithoutNotify(false);
    ShowCategory(_firstCategory);
}

void RegionalUIManager::ShowCategory(const std::string& category) {
    // Without notifying, or the toggle switched on here would call ShowCategory again.
    for (const auto& [id, toggle] : _categoryToggles)
        toggle->SetIsOnWithoutNotify(id == category);
    DestroyRegionalButtons();
    if (category == Favorites)
        ShowFavorites();
    else
        CreateRegionalButtons(category);
}

void RegionalUIManager::CreateRegionalButtons(const std::string& category) {
    const auto views = _regionalCategories.find(category);
    // An unknown category leaves the list empty and the title as it was.
    if (views == _regionalCategories.end())
        return;
    for (const View& view : views->second)
        EnableRegionalButtons(view);
    SetLabelVR(NameOfSystem(category));
    OnThumbnailsCreated();
    _regionalPanel->_RegionalButtonScrollview->SetPosition({0, 1});
}

void RegionalUIManager::ShowFavorites() {
    for (const std::string& name : RegionalManager::Instance()->_ReadFavorites()) {
        // Favourites are stored as names. One without a listed view is skipped, and the first two
        // characters tell which category to search.
        if (const View* view = Find(CategoryOf(name), name))
            EnableRegionalButtons(*view);
    }
    // Counts the buttons made, not the names read, so the message also appears if none of the
    // favourites has a view.
    _regionalPanel->_Message->Object().SetActive(_currentRegionalButtons.empty());
    SetLabelVR("QX0011");
    OnThumbnailsCreated();
    _regionalPanel->_RegionalButtonScrollview->SetPosition({0, 1});
}

const RegionalUIManager::View* RegionalUIManager::Find(const std::string& category,
                                                       const std::string& name) const {
    const auto views = _regionalCategories.find(category);
    if (views == _regionalCategories.end())
        return nullptr;
    // The pointer returned leads into the vector in _regionalCategories, so it holds only until
    // that vector changes.
    const auto found = std::ranges::find(views->second, name, &View::name);
    return found == views->second.end() ? nullptr : &*found;
}

void RegionalUIManager::EnableRegionalButtons(const View& view) {
    // Both listeners copy the name, since they outlive the call.
    SceneObject& object = AppUIManager::Instance()->CreateItemButton(
        _regionalPanel->_ItemTemplate, GetRegionalPanel(), "", "R" + view.name,
        [name = view.name] { Choose(name); }, _regionalPanel->_RegionalItemPosition);
    ItemButtonInfo& button = SetUpThumbnail(object, view.name, _regionalThumbnailsRemoteContent);
    button._Foreground->Area().Fill(); // what the picture shows runs on beyond its edges
    SizeBadges(button);
    CreateStar(_regionalPanel->_BadgeTemplate, button,
               RegionalManager::Instance()->IsRegionalFavorite(view.name), [name = view.name](bool isOn) {
                   RegionalManager::Instance()->SetRegionalFavoriteStatus(name, isOn);
               });
    _currentRegionalButtons.push_back({view.name, button});
    // MarkChosen reaches only buttons that exist, so a new one takes its border from _chosen here.
    button._HoverBorder->Object().SetActive(view.name == _chosen);
}

// Goes through all thumbnails, so the border of the former choice goes off in the same pass.
void RegionalUIManager::MarkChosen() {
    for (const Thumbnail& thumbnail : _currentRegionalButtons)
        thumbnail.button->_HoverBorder->Object().SetActive(thumbnail.view == _chosen);
}

void RegionalUIManager::DestroyRegionalButtons() {
    for (const Thumbnail& thumbnail : _currentRegionalButtons)
        thumbnail.button->Object().Destroy();
    _currentRegionalButtons.clear();
    // Empties the member while walking the old pages, so that GetRegionalPanel starts again at the
    // first page.
    for (const RegionalPanel::Rect& page : std::exchange(_VrRegionalPanels, {}))
        page->Object().Destroy();
    // ShowFavorites switches it on again after this, if it has nothing to list.
    _regionalPanel->_Message->Object().SetActive(false);
}

void RegionalUIManager::ShowView(const std::string& view) {
    // The list comes first, so that the button is there to be marked when the view opens.
    ShowCategory(CategoryOf(view));
    Choose(view);
}

void RegionalUIManager::Choose(const std::string& view) {
    const Handle<RegionalManager> regional = RegionalManager::Instance();
    // Passes on the present merge setting, so choosing a view doesn't change it.
    regional->RegionalsListener(view, regional->IsMergeOn());
    regional->OpenRegionalMobile();
}

} // namespace Brantor::Anatomy
