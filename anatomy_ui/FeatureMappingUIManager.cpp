/*
 * Lets the user colour the selected part by regions of a chosen kind, and lists those regions in
 * the part's window. A toggle, or the same action from the room, sets the mode, collects the
 * matching assets and asks the map manager to put maps on or take them off. The manager's events
 * then bring toggles and list in line with what is really on the model. A new selection decides
 * which toggles are offered. With several parts selected maps can still be switched, but no region
 * list is shown.
 */
#include "anatomy_ui/FeatureMappingUIManager.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/ItemIds.h"
#include "anatomy_ui/PartToolsPanel.h"
#include "anatomy_ui/PartToolsUIManager.h"
#include "core/Platform.h"
#include "engine/MeshRenderer.h"
#include "engine/Runtime.h"
#include "engine/Text.h"
#include "interaction/FeatureMapSelection.h"
#include "interaction/PartToolsManager.h"
#include "multiuser/bus/RoomActions.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/LoadingUIManager.h"
#include "ui/services/ToastMessageUIManager.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ui/widgets/LongList.h"
#include "ui/widgets/ScrollingText_Legacy.h"

#include <algorithm>

using namespace Engine;
using Languages::LanguagesController;

namespace Brantor::Anatomy {

namespace {

// The toggles are made from this table, so a kind without an entry cannot be chosen by hand.
constexpr struct {
    FeatureMapModes mode;
    const char* textId;
} Modes[] = {
    {FeatureMapModes::Landmarks, "QX212"}, {FeatureMapModes::Parts, "QX211"},
    {FeatureMapModes::Surfaces, "QX210"},  {FeatureMapModes::Muscle_Attachments, "QX0383"},
    {FeatureMapModes::Segments, "QX0384"}, {FeatureMapModes::Impression, "QX0392"},
    {FeatureMapModes::Lobes, "QX0385"},    {FeatureMapModes::Areas, "QX0386"},
    {FeatureMapModes::Gyri, "QX0387"},     {FeatureMapModes::Lobes_Sulci, "QX0388"},
};

Handle<FeatureMappingManager> Maps() { return FeatureMappingManager::Instance(); }
Handle<FeatureMapSelection> SelectedRegion() { return FeatureMapSelection::Instance(); }
Handle<SelectionController> Selection() { return PartToolsManager::s_SelectionController(); }

// Assets are kept by body system and kind. Null means that the system has none of this kind; a
// result that is not null may still lack this very part.
const FeatureMappingManager::Assets* AssetsFor(const std::string& partId, FeatureMapModes mode) {
    return Maps()->FindAssets(SystemIdOf(ItemIdOf(partId)), mode);
}

// Clear stands for a region without renderer or material, or whose material has no "color" held as
// a Vector4.
Color ColorOf(const SubFeatureMap& region) {
    const Handle<MeshRenderer> renderer = GetFrom<MeshRenderer>(region.subfeatureObject);
    if (!renderer || !renderer->Material())
        return Color::Clear();
    const auto color = renderer->Material()->Values().find("color");
    const Vector4* value =
        color == renderer->Material()->Values().end() ? nullptr : std::get_if<Vector4>(&color->second);
    return value ? Color{value->r, value->g, value->b, value->a} : Color::Clear();
}

} // namespace

Handle<FeatureMappingUIManager> FeatureMappingUIManager::Instance() {
    return Runtime::Current().Single<FeatureMappingUIManager>();
}

Routine FeatureMappingUIManager::Begin() {
    const Handle<PartToolsUIManager> window = PartToolsUIManager::s_Instance();
    _partToolsUI = window->PartToolsPanel();
    // Without the part's window there is nothing to fill, and none of the events below are bound.
    if (!_partToolsUI)
        co_return;
    // The toggles come before the events, whose handlers look them up by mode and use them
    // untested.
    CreateModes();
    // The list and the window may outlive this manager, so they get a handle to test and not a
    // bare pointer.
    _partToolsUI->_BonemapScrollview->Get<LongList>()->OnShowRow = [self = Handle(this)](SceneObject& row,
                                                                                         int index) {
        if (self)
            self->ShowRow(*row.Get<FeatureMapRow>(), index);
    };
    window->AddView("Bonemaps", _partToolsUI->_BonemapScrollview,
                    [self = Handle(this)] { return self && self->SelectedMap(); });
    FollowModel();
    FollowRoom();
    co_await NextFrame();
}

Routine FeatureMappingUIManager::End() {
    Runtime::Current().Drop<FeatureMappingUIManager>(); // with what it has bound
    co_await NextFrame();
}

// On phones the toggles hang among the part's other tools, elsewhere in a panel of their own.
// Their group is that panel's in both cases, so that they still exclude one another.
void FeatureMappingUIManager::CreateModes() {
    const Handle<SceneObject> holder = Platform::Current()._IsPhone() ? _partToolsUI->PartToolsFuntionsToggles
                                                                      : _partToolsUI->_BonemapsPanel;
    for (const auto& [mode, textId] : Modes) {
        SceneObject& object = _partToolsUI->_MapMode.Instantiate(holder->Scene(), &holder->Transform());
        // Out of sight until a selection shows which kinds its system has.
        object.SetActive(false);
        LanguagesController::Instance()->Translate(*object.FindInChildren<Label>(Inactive::Include), textId);
        const Handle<Toggle> toggle = object.Get<Toggle>();
        toggle->SetGroup(_partToolsUI->_BonemapsPanel->Get<ToggleGroup>());
        toggle->OnValueChanged.Add(*this, [this, mode](bool isOn) { Switch(mode, isOn); });
        _FeatureMapsToggleDict[mode] = toggle;
    }
}

void FeatureMappingUIManager::FollowModel() {
    Maps()->OnFeatureMapSpawned.Add(*this, [this](const std::string& partId) {
        // Maps can come and go on other parts too; the window follows the selected one.
        if (partId != Selection()->_SelectedPartId())
            return;
        // After an action from the room the toggles stay as the user left them, until the user
        // switches one or the selection changes. The list of regions follows in either case.
        if (!_followsRoom)
            ShowPresentMode();
        ShowRegions();
    });
    Maps()->OnFeatureMapRemoved.Add(*this, [this](const std::string& partId) {
        if (partId != Selection()->_SelectedPartId())
            return;
        // Without notice, or the toggle would call Switch, which would delete the map a second
        // time and tell the room.
        if (!_followsRoom) // the toggle of another kind may just be going on
            _FeatureMapsToggleDict[_FeatureMapMode]->SetIsOnWithoutNotify(false);
        ShowRegions();
    });
    Selection()->OnSelectionChange.Add(*this, [this] { DisableTogglesOnChangeSelection(); });
    Selection()->OnMultiSelectionSwitched.Add(*this, [this](bool) { DisableTogglesOnChangeSelection(); });
    SelectedRegion()->OnRegionSelected.Add(
        *this, [this](const std::string& key) { DisplaySelectedSubfeature(key); });
}

void FeatureMappingUIManager::FollowRoom() {
    FollowAction(*this, RoomActions::FeatureMode,
                 [this](bool isOn, const std::string& mode) { FeaturesListener(isOn, mode); });
    FollowAction(*this, RoomActions::MapHighlight, [](const std::string& name) {
        if (!SelectionController::s_MultiSelectionEnabled())
            SelectedRegion()->HighLightSelectedSubfeature(name);
    });
}

// Does what Switch does, but for somebody else: it doesn't share the action again, and it notes
// that the toggles are not to follow.
void FeatureMappingUIManager::FeaturesListener(bool isOn, const std::string& mode) {
    _followsRoom = true;
    SetFeatureMapMode(std::string(Trimmed(mode)));
    ToggleIsolateOrDisplayAll(isOn);
}

void FeatureMappingUIManager::Switch(FeatureMapModes mode, bool isOn) {
    _followsRoom = false;
    SetFeatureMapMode(std::string(NameOf(mode)));
    ToggleIsolateOrDisplayAll(isOn);
    ShareAction(RoomActions::FeatureMode, isOn, std::string(NameOf(mode)));
}

// Has to run before ToggleIsolateOrDisplayAll, which uses the mode and assets set here. An unknown
// name falls back to Landmarks. Parts without an asset of this kind are left out: if two of three
// selected parts have one, the dictionary gets two entries.
void FeatureMappingUIManager::SetFeatureMapMode(const std::string& mode) {
    _FeatureMapMode = FromName<FeatureMapModes>(mode).value_or(FeatureMapModes::Landmarks);
    _FeatureMapDict.Clear();
    std::vector<std::string> ids = Selection()->_SelectedPartsIds();
    if (!SelectionController::s_MultiSelectionEnabled())
        ids = {Selection()->_SelectedPartId()};
    for (const std::string& id : ids) {
        const auto* assets = AssetsFor(id, _FeatureMapMode);
        if (const FeatureMapAsset* asset = assets ? assets->Find(id) : nullptr)
            _FeatureMapDict.Add(id, *asset);
    }
}

// Several selected parts are handled together behind a loading screen, which the manager's
// callback closes again. If none is selected, the toggle just pressed is set back, since no map
// can come. A single part is loaded without that screen, and its callback checks whether a map has
// come.
void FeatureMappingUIManager::ToggleIsolateOrDisplayAll(bool isOn) {
    if (SelectionController::s_MultiSelectionEnabled()) {
        const std::vector<std::string> ids = Selection()->_SelectedPartsIds();
        if (isOn && ids.empty())
            return ShowPresentMode();
        if (isOn) {
            LoadingUIManager::Instance()->EnableLoadingScreen(true);
            return Maps()->EnableFeatureMaps(ids, _FeatureMapMode, _FeatureMapDict,
                                             [] { LoadingUIManager::Instance()->CloseLoadingScreen(); });
        }
        for (const std::string& id : ids)
            Maps()->DeleteFeatureMap(id);
        return;
    }
    const std::string id = Selection()->_SelectedPartId();
    if (!isOn)
        return Maps()->DeleteFeatureMap(id);
    // Part and mode are copied at the time of the request, because both may have changed when the
    // answer comes.
    Maps()->EnableFeatureMap(id, _FeatureMapMode, _FeatureMapDict,
                             [self = Handle(this), id, mode = _FeatureMapMode] {
                                 if (self)
                                     self->TellThatMapIsMissing(id, mode);
                             });
}

void FeatureMappingUIManager::TellThatMapIsMissing(const std::string& partId, FeatureMapModes mode) {
    const Handle<PartState> part = AnatomyDataManager::Instance()->GetPartState(partId);
    // A late answer counts only if the part is still selected and its toggle still on; otherwise a
    // message would concern something the user has left.
    const bool isWanted = partId == Selection()->_SelectedPartId() && _FeatureMapsToggleDict[mode]->IsOn();
    if (!isWanted || !part || part->_PartStateData()->_IsFeatureMap)
        return;
    // The toggle goes back to what the part really shows, so it does not stay on without a map.
    ShowPresentMode();
    if (const Handle<ToastMessageUIManager> toast = ToastMessageUIManager::Instance())
        toast->ShowToastTranslatedMessage("QX0520", 5);
}

// Null with several parts selected, which is what empties the region list and turns the toggles
// off in that case.
const FeatureMap* FeatureMappingUIManager::SelectedMap() const {
    return SelectionController::s_MultiSelectionEnabled()
               ? nullptr
               : Maps()->featureMapObjects().Find(Selection()->_SelectedPartId());
}

void FeatureMappingUIManager::DisableTogglesOnChangeSelection() {
    if (!_partToolsUI) // the program ends
        return;
    // A new selection ends the room's lead, so the toggles show the present map again.
    _followsRoom = false;
    const std::string& id = Selection()->_SelectedPartId();
    const bool isPart = !SelectionController::s_MultiSelectionEnabled() &&
                        AnatomyDataManager::Instance()->_partInfos.contains(id);
    bool hasBonemaps = false;
    for (const auto& [mode, toggle] : _FeatureMapsToggleDict) {
        const auto* assets = isPart ? AssetsFor(id, mode) : nullptr;
        // A toggle is in sight if the body system has maps of its kind, and can be pressed if this
        // part has one. In a system with landmark maps, a part without one shows that toggle
        // disabled. With several parts, or an id that is no known part, they are all hidden.
        toggle->Object().SetActive(assets);
        toggle->SetInteractable(assets && assets->contains(id));
        hasBonemaps = hasBonemaps || assets;
    }
    // On phones the toggles are not inside this panel, so hiding it would not hide them.
    if (!Platform::Current()._IsPhone())
        _partToolsUI->_BonemapsPanel->SetActive(hasBonemaps);
    ShowPresentMode();
    ShowRegions();
}

// Takes the mode from the map that is there. Without a map the mode stays as it was, and every
// toggle goes off. None of this notifies, so no map is loaded or deleted by it.
void FeatureMappingUIManager::ShowPresentMode() {
    const FeatureMap* map = SelectedMap();
    if (map)
        _FeatureMapMode = map->featureMode;
    for (const auto& [mode, toggle] : _FeatureMapsToggleDict)
        toggle->SetIsOnWithoutNotify(map && map->featureMode == mode);
}

// Rebuilds the rows from the selected part's map. Keys that begin with "LN" get no row. Without a
// map the list becomes empty and its view closes.
void FeatureMappingUIManager::ShowRegions() {
    const FeatureMap* map = SelectedMap();
    _regions.clear();
    if (map)
        std::ranges::copy_if(map->subfeatureids, std::back_inserter(_regions),
                             [](const std::string& key) { return !key.starts_with("LN"); });
    SceneObject& view = *_partToolsUI->_BonemapScrollview;
    constexpr float MostOnPhones = 3.5f; // the model stays in view above them
    const bool isPhone = Platform::Current()._IsPhone();
    const float height = isPhone ? UIData()._VerticalItemSize : UIData()._LabelItemHeight;
    const float rows = float(_regions.size());
    // The list gets the full number of rows, while the view's height may be less and scroll. On a
    // phone ten regions get the height of 3.5 rows and two get 2; elsewhere ten get all 10.
    view.Get<LongList>()->Show(int(_regions.size()), height);
    view.Get<ScrollView>()->Content()->Object().Get<LayoutElement>()->SetPreferred(
        {-1, (isPhone ? std::min(rows, MostOnPhones) : rows) * height});
    view.SetActive(map);
    if (map)
        PartToolsUIManager::s_Instance()->UpdatePartToolsUIOnOpen("Bonemaps");
    else
        PartToolsUIManager::s_Instance()->UpdatePartToolsUIOnClose();
}

void FeatureMappingUIManager::ShowRow(FeatureMapRow& row, int index) {
    // Rows are used again for other regions, and a negative index marks one not filled before.
    // Binding just then keeps a click from being handled several times. The handler reads the
    // index at the click, so it fits whatever region the row shows by then.
    if (row.index < 0)
        row._Button->OnClicked.Add(*this, [this, row = Handle(&row)] { ChooseRow(row->index); });
    row.index = index;
    const std::string& key = _regions[std::size_t(index)];
    LanguagesController::Instance()->Translate(*row._Name, FeatureMapSelection::TextIdOf(key));
    row._Name->Object().Get<ScrollingText_Legacy>()->Initialize();
    if (const SubFeatureMap* region = Maps()->subFeatureObjects().Find(key))
        row._Swatch->SetColor(ColorOf(*region));
    row._Chosen->SetActive(key == SelectedRegion()->_SelectedSubfeatureId());
}

// The region is highlighted here by its whole key, but the room gets at most the first 9
// characters: 12 are cut to 9, and a shorter key goes out as it is.
void FeatureMappingUIManager::ChooseRow(int index) {
    constexpr std::size_t SentLength = 9;
    const std::string key = _regions[std::size_t(index)];
    SelectedRegion()->HighLightSelectedSubfeature(key);
    ShareAction(RoomActions::MapSelect.WithSubKey(2), key.substr(0, SentLength));
}

void FeatureMappingUIManager::DisplaySelectedSubfeature(const std::string& key) {
    const Handle<LongList> list = _partToolsUI->_BonemapScrollview->Get<LongList>();
    // Comes before the test for an empty key, so that the mark on the former row also disappears
    // when nothing is selected any more.
    list->Refresh();
    const auto row = std::ranges::find(_regions, key);
    if (key.empty())
        return;
    ShowPresentMode();
    // The view has to be open before the list scrolls. A selected region that has no row, such as
    // one with an "LN" key, opens the view without scrolling.
    _partToolsUI->_BonemapScrollview->SetActive(true);
    PartToolsUIManager::s_Instance()->UpdatePartToolsUIOnOpen("Bonemaps");
    if (row != _regions.end())
        list->Reveal(int(row - _regions.begin()));
}

} // namespace Brantor::Anatomy
