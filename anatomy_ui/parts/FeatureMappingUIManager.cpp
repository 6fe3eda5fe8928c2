/*
 * Offers a toggle for each kind of map in Modes and lists the regions of the maps that the
 * selected parts are shown as. Begin creates the toggles and binds the events; a toggle then
 * requests maps through Switch, and the window follows once maps are spawned or removed, or the
 * selection or the chosen region changes. ListRegions rebuilds _lines from the present maps, and
 * rows and clicks refer to these by index. Toggles are set from the model without notifying, so
 * that showing a state doesn't request it again.
 */
#include "anatomy_ui/parts/FeatureMappingUIManager.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/ItemIds.h"
#include "anatomy_ui/parts/PartToolsPanel.h"
#include "anatomy_ui/shell/CanvasUIReferencesHolder.h"
#include "engine/Runtime.h"
#include "engine/Scene.h"
#include "engine/drawing/MeshRenderer.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/selection/FeatureMapSelection.h"
#include "interaction/selection/RegionBeforeEyes.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/LateContent.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ui/widgets/LongList.h"
#include "ui/widgets/ScrollingText_Legacy.h"

#include <algorithm>
#include <utility>

using namespace Engine;
using Languages::LanguagesController;

namespace Brantor::Anatomy {

namespace {

// The toggles are created in this order. A mode also needs its row here to have a name, since
// ReturnTranslationIdOfFeatureMode uses what it finds without a check.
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

const FeatureMappingManager::Assets* AssetsFor(const std::string& partId, FeatureMapModes mode) {
    return Maps()->FindAssets(SystemIdOf(ItemIdOf(partId)), mode);
}

/// Of muscles, by their names' ids, where the region is a landmark.
std::vector<std::string> AttachmentsOn(const FeatureMap& map, const std::string& key) {
    // A region's key is longer than the id under which it is listed, or equal to it, so the listed
    // id is compared as a prefix: the key "ab_1" belongs to the listed "ab". The first that fits
    // is taken, and without assets or a fitting region there are no attachments.
    const FeatureMappingManager::Assets* assets = AssetsFor(map.id, map.featureMode);
    const FeatureMapAsset* asset = assets ? assets->Find(map.id) : nullptr;
    if (!asset)
        return {};
    const auto region = std::ranges::find_if(
        asset->regions, [&](const ListedRegion& listed) { return key.starts_with(listed.id); });
    return region == asset->regions.end() ? std::vector<std::string>() : region->attachments;
}

// The colour is read from the material the region is drawn with, so the swatch matches the model.
// Without a renderer, a material or a colour in it, the swatch is clear.
Color ColorOf(const SubFeatureMap& region) {
    const Handle<MeshRenderer> renderer = GetFrom<MeshRenderer>(region.subfeatureObject);
    if (!renderer || !renderer->Material())
        return Color::Clear();
    const Vector4* value = renderer->Material()->Find<Vector4>("color");
    return value ? Color{value->r, value->g, value->b, value->a} : Color::Clear();
}

} // namespace

Handle<FeatureMappingUIManager> FeatureMappingUIManager::Instance() {
    return Runtime::Current().Single<FeatureMappingUIManager>();
}

std::string FeatureMappingUIManager::ReturnTranslationIdOfFeatureMode(FeatureMapModes mode) {
    return std::ranges::find(Modes, mode, [](const auto& row) { return row.mode; })->textId;
}

Routine FeatureMappingUIManager::Begin() {
    // Without the panel nothing is bound and _partToolsUI stays null, which
    // DisableTogglesOnChangeSelection checks for. The toggles must exist before FollowModel, whose
    // handlers look them up by mode.
    _partToolsUI = PanelOf<::PartToolsPanel>(CanvasUIReferencesHolder::s_Instance()->_PartToolsPanel);
    if (!_partToolsUI)
        co_return;
    CreateModes();
    // The list belongs to the panel and may ask for rows after this manager is gone, hence the
    // handle that is tested on each call.
    _partToolsUI->_BonemapScrollview->Get<LongList>()->OnShowRow = [self = Handle(this)](SceneObject& row,
                                                                                         int index) {
        if (self)
            self->ShowRow(*row.Get<FeatureMapRow>(), index);
    };
    // Of several parts the list of these comes first, until one chooses a kind of map again.
    _partToolsUI->AddView(_partToolsUI->_BonemapScrollview, [] {
        return !SelectionController::s_MultiSelectionEnabled() && !SelectedMaps().empty();
    });
    FollowModel();
    co_await NextFrame();
}

Routine FeatureMappingUIManager::End() {
    Runtime::Current().Drop<FeatureMappingUIManager>(); // with what it has bound
    co_await NextFrame();
}

void FeatureMappingUIManager::CreateModes() {
    const Handle<SceneObject> holder = _partToolsUI->_MapModesHolder;
    for (const auto& [mode, textId] : Modes) {
        SceneObject& object = _partToolsUI->_MapMode.Instantiate(holder->Scene(), &holder->Transform());
        object.SetActive(false);
        // The label is looked for among inactive objects too, because the toggle has just been
        // hidden. It stays so until a selection shows which kinds are known.
        LanguagesController::Instance()->Translate(*object.FindInChildren<Label>(Inactive::Include), textId);
        const Handle<Toggle> toggle = object.Get<Toggle>();
        toggle->SetGroup(_partToolsUI->_BonemapsPanel->Get<ToggleGroup>());
        toggle->OnValueChanged.Add(*this, [this, mode](bool isOn) { Switch(mode, isOn); });
        _FeatureMapsToggleDict[mode] = toggle;
    }
}

void FeatureMappingUIManager::FollowModel() {
    // The order matters: ShowRegions fills the lines in which ChooseAwaited looks for the awaited
    // attachment. Maps of parts that aren't selected change nothing here.
    Maps()->OnFeatureMapSpawned.Add(*this, [this](const std::string& partId) {
        if (!Selection()->IsSelected(partId))
            return;
        ShowPresentMode();
        ShowRegions();
        ChooseAwaited();
    });
    Maps()->OnFeatureMapRemoved.Add(*this, [this](const std::string& partId) {
        if (!Selection()->IsSelected(partId))
            return;
        // The toggle of another kind may just be going on.
        if (SelectedMaps().empty())
            _FeatureMapsToggleDict[_FeatureMapMode]->SetIsOnWithoutNotify(false);
        ShowRegions();
    });
    // A single selection is followed at once. Of several parts the first change starts the routine
    // and sets the flag, and further ones find it set: 300 changes in one frame lead to one
    // refresh.
    Selection()->OnSelectionChange.Add(*this, [this] {
        if (!SelectionController::s_MultiSelectionEnabled())
            DisableTogglesOnChangeSelection();
        else if (!std::exchange(_awaitsSelection, true))
            Runtime::Current().Scene().Routines().Start(FollowSelectionLater(this));
    });
    Selection()->OnMultiSelectionSwitched.Add(*this, [this](bool) { DisableTogglesOnChangeSelection(); });
    SelectedRegion()->OnRegionSelected.Add(
        *this, [this](const std::string& key) { DisplaySelectedSubfeature(key); });
}

/// Hundreds of parts may be selected in one frame.
Routine FeatureMappingUIManager::FollowSelectionLater(Handle<FeatureMappingUIManager> self) {
    // The manager may be dropped during this frame, so the routine holds a handle and not a plain
    // pointer. The flag is cleared before the refresh, so a change from then on starts a new
    // routine.
    co_await NextFrame();
    if (!self)
        co_return;
    self->_awaitsSelection = false;
    self->DisableTogglesOnChangeSelection();
}

void FeatureMappingUIManager::Switch(FeatureMapModes mode, bool isOn) {
    _FeatureMapMode = mode;
    // The selection is copied now, because the answer may come when other parts are selected.
    // TellWhetherMapIsMissing compares the two.
    SelectedRegion()->FeaturesListener(
        isOn, mode, [self = Handle(this), parts = FeatureMapSelection::SelectedParts(), mode] {
            if (self)
                self->TellWhetherMapIsMissing(parts, mode);
        });
}

void FeatureMappingUIManager::TellWhetherMapIsMissing(const std::vector<std::string>& parts,
                                                      FeatureMapModes mode) {
    if (parts != FeatureMapSelection::SelectedParts() || !_FeatureMapsToggleDict[mode]->IsOn())
        return; // nobody waits for it any more
    // One part is enough: its assets list a map of this kind, but it isn't shown as one and none
    // is expected. Parts for which no such map is listed don't count as missing.
    const bool isMissing = std::ranges::any_of(parts, [mode](const std::string& id) {
        const FeatureMappingManager::Assets* assets = AssetsFor(id, mode);
        const Handle<PartState> part = AnatomyDataManager::Instance()->GetPartState(id);
        return assets && assets->contains(id) && part && !part->_PartStateData()->_IsFeatureMap &&
               !Maps()->IsExpected(id);
    });
    if (!isMissing)
        return;
    // The toggle was switched on for a map that didn't come, so the toggles go back to what is
    // really shown before the user is told.
    ShowPresentMode();
    LateContent::TellThatItLacks();
}

std::vector<const FeatureMap*> FeatureMappingUIManager::SelectedMaps() {
    std::vector<const FeatureMap*> maps;
    // Spares the walk through the selection, which may be long, when no maps are shown at all.
    if (Maps()->featureMapObjects().IsEmpty())
        return maps;
    for (const std::string& id : FeatureMapSelection::SelectedParts()) {
        if (const FeatureMap* map = Maps()->featureMapObjects().Find(id))
            maps.push_back(map);
    }
    return maps;
}

// Decides for each kind whether its toggle is seen and whether it can be used. Assets are kept by
// system, so the selected parts are grouped by it first and each system is asked once for each
// kind.
void FeatureMappingUIManager::DisableTogglesOnChangeSelection() {
    if (!_partToolsUI) // the program ends
        return;
    std::map<std::string, std::vector<std::string>> parts; // by system
    for (const std::string& id : FeatureMapSelection::SelectedParts()) {
        if (AnatomyDataManager::Instance()->_partInfos.contains(id))
            parts[SystemIdOf(ItemIdOf(id))].push_back(id);
    }
    bool hasBonemaps = false;
    for (const auto& [mode, toggle] : _FeatureMapsToggleDict) {
        bool isKnown = false, hasAny = false;
        for (const auto& [system, ids] : parts) {
            const FeatureMappingManager::Assets* assets = Maps()->FindAssets(system, mode);
            // Known means that a system of the selection has maps of this kind, and hasAny that
            // one of the selected parts is among them. If a system has landmarks but not for the
            // selected part, the toggle is seen but can't be pressed; if no system has them, it is
            // hidden.
            isKnown = isKnown || assets;
            hasAny = hasAny || (assets && std::ranges::any_of(ids, [assets](const std::string& id) {
                                    return assets->contains(id);
                                }));
        }
        toggle->Object().SetActive(isKnown);
        toggle->SetInteractable(hasAny);
        hasBonemaps = hasBonemaps || isKnown;
    }
    // With nothing selected, or only parts without infos, no kind is known and the whole panel
    // goes.
    _partToolsUI->_BonemapsPanel->SetActive(hasBonemaps);
    ShowPresentMode();
    if (SelectionController::s_MultiSelectionEnabled()) // the list of the parts has just come
        _partToolsUI->AdjustReadingArea();
    else
        ShowRegions();
}

// The first map stands for all the selected ones. Without maps every toggle goes off, but
// _FeatureMapMode keeps its last value.
void FeatureMappingUIManager::ShowPresentMode() {
    const std::vector<const FeatureMap*> maps = SelectedMaps();
    if (!maps.empty())
        _FeatureMapMode = maps.front()->featureMode;
    for (const auto& [mode, toggle] : _FeatureMapsToggleDict)
        toggle->SetIsOnWithoutNotify(!maps.empty() && mode == _FeatureMapMode);
}

void FeatureMappingUIManager::ShowRegions() {
    // The list is filled before its view is shown. Without maps it is left empty, and the panel
    // decides which view comes instead.
    ListRegions();
    if (!SelectedMaps().empty())
        _partToolsUI->ShowView(_partToolsUI->_BonemapScrollview);
    else
        _partToolsUI->ShowWantedView();
}

// Attachments are put right below the selected region: for the regions A, B and C with B selected
// and two attachments on it, the lines are A, B, the two attachments, C. Selecting another region
// therefore shifts indices, and the list has to be built again.
void FeatureMappingUIManager::ListRegions() {
    _lines.clear();
    for (const FeatureMap* map : SelectedMaps()) {
        for (const std::string& key : map->subfeatureids) {
            if (key.starts_with("LN"))
                continue;
            _lines.push_back({key});
            if (key != SelectedRegion()->_SelectedSubfeatureId())
                continue;
            for (const std::string& attachment : AttachmentsOn(*map, key))
                _lines.push_back({attachment, true});
        }
    }
    SceneObject& view = *_partToolsUI->_BonemapScrollview;
    const float height = UIData()._LabelItemHeight;
    // The view grows with its lines up to _MostRegions and scrolls beyond that: if this were 8, 5
    // lines would take 5 rows, and 20 lines would take 8.
    const float rows = std::min(float(_lines.size()), _partToolsUI->_MostRegions);
    view.Get<LongList>()->Show(int(_lines.size()), height);
    view.Get<ScrollView>()->Content()->Object().Get<LayoutElement>()->SetPreferred(
        {-1, rows * LongList::StepOf(height)});
}

void FeatureMappingUIManager::ShowRow(FeatureMapRow& row, int index) {
    // An index below zero marks a row that has not been shown before, so the click is bound once
    // even if the list uses the row again for other lines. The handler reads the index at the
    // click, and so chooses the line the row shows then.
    if (row.index < 0)
        row._Button->OnClicked.Add(*this, [this, row = Handle(&row)] { ChooseRow(row->index); });
    row.index = index;
    const auto& [id, isAttachment] = _lines[std::size_t(index)];
    // An attachment's id already names its text, while a region's key has to be turned into a text
    // id first.
    LanguagesController::Instance()->Translate(*row._Name,
                                               isAttachment ? id : FeatureMapSelection::TextIdOf(id));
    row._Name->Object().Get<ScrollingText_Legacy>()->Initialize();
    row._Swatch->Object().SetActive(!isAttachment);
    if (const SubFeatureMap* region = Maps()->subFeatureObjects().Find(id))
        row._Swatch->SetColor(ColorOf(*region));
    row._Chosen->SetActive(id == SelectedRegion()->_SelectedSubfeatureId());
}

void FeatureMappingUIManager::ChooseRow(int index) {
    // A copy, because choosing can come back through OnRegionSelected to ListRegions, which clears
    // _lines while the key is still in use.
    const Line line = _lines[std::size_t(index)];
    if (!line.isAttachment)
        return Choose(line.id);
    // Remembered before the toggle goes on, since that requests the map on which ChooseAwaited
    // will look for it. Here the toggle has to notify, or Switch wouldn't run.
    _awaitedAttachment = line.id;
    _FeatureMapsToggleDict[FeatureMapModes::Muscle_Attachments]->SetIsOn(true);
}

void FeatureMappingUIManager::ChooseAwaited() {
    // Taken out at once, so it serves for one spawned map and can't choose a region on a later
    // one. The test for an empty id below is needed because every line starts with an empty
    // string, and the first region would be chosen unasked.
    const std::string id = std::exchange(_awaitedAttachment, {});
    const auto line = std::ranges::find_if(_lines, [&](const Line& line) { return line.id.starts_with(id); });
    if (!id.empty() && line != _lines.end())
        Choose(std::string(line->id));
}

void FeatureMappingUIManager::Choose(const std::string& key) {
    SelectedRegion()->HighLightSelectedSubfeature(key);
    const SubFeatureMap* region = Maps()->subFeatureObjects().Find(key);
    if (region && region->subfeatureObject)
        BringBeforeEyes(*region->subfeatureObject, region->featuremapid);
}

void FeatureMappingUIManager::DisplaySelectedSubfeature(const std::string& key) {
    // Building the list again may move it, so the place to which the user has scrolled is kept and
    // restored. When the key is empty the selection was lifted, and the refreshed list is all that
    // is needed.
    AnchoredRect& content = *_partToolsUI->_BonemapScrollview->Get<ScrollView>()->Content();
    const Vector2 place = content.AnchoredPosition();
    ListRegions();
    content.SetAnchoredPosition(place);
    if (key.empty())
        return;
    ShowPresentMode();
    _partToolsUI->ShowView(_partToolsUI->_BonemapScrollview);
    const auto row = std::ranges::find(_lines, key, &Line::id);
    if (row == _lines.end())
        return;
    const auto next = std::ranges::find(row + 1, _lines.end(), false, &Line::isAttachment);
    const Handle<LongList> list = _partToolsUI->_BonemapScrollview->Get<LongList>();
    list->Reveal(int(next - _lines.begin()) - 1); // with what is attached there
    list->Reveal(int(row - _lines.begin()));
}

} // namespace Brantor::Anatomy
