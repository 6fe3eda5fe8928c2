/*
 * Keeps at most one region of the feature maps selected beside its part, and shows or removes maps
 * for the user and the room. Begin gives each new region its BonemapSelect, then follows the
 * selection and the room; a region's OnSelect leads back here to Select. _selectedId holds a key,
 * looked up anew each time because the region may have gone with its map. Under multi-selection
 * the part is selected instead. A region asked for before its map is there waits in
 * _selectAwaited.
 */
#include "interaction/selection/FeatureMapSelection.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy/CoverUntilDone.h"
#include "anatomy/ItemIds.h"
#include "engine/Cause.h"
#include "engine/Runtime.h"
#include "engine/Text.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/parts/VRLabelManager.h"
#include "interaction/selection/BonemapSelect.h"
#include "interaction/selection/PartsInRoom.h"
#include "multiuser/bus/RoomActions.h"
#include "ui/languages/LanguagesController.h"

#include <algorithm>
#include <utility>

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

Handle<FeatureMappingManager> Maps() { return FeatureMappingManager::Instance(); }

const auto& Regions() { return Maps()->subFeatureObjects(); }

FeatureMappingManager::Assets MapsOf(const std::vector<std::string>& parts, FeatureMapModes mode) {
    FeatureMappingManager::Assets maps;
    for (const std::string& id : parts) {
        // Parts without a map for this mode are left out, so the result may hold fewer entries
        // than were asked for.
        const auto* assets = Maps()->FindAssets(SystemIdOf(ItemIdOf(id)), mode);
        if (const FeatureMapAsset* asset = assets ? assets->Find(id) : nullptr)
            maps.Add(id, *asset);
    }
    return maps;
}

Handle<BonemapSelect> Find(const std::string& key) {
    const SubFeatureMap* region = Regions().Find(key);
    return region ? GetFrom<BonemapSelect>(region->subfeatureObject) : nullptr;
}

/// Lists of regions send the first 9 characters of a key alone.
Handle<BonemapSelect> FindByBeginning(const std::string& id) {
    const auto found =
        std::ranges::find_if(Regions(), [&](const auto& region) { return region.first.starts_with(id); });
    // Every key begins with an empty id, which would otherwise pick the first region.
    return id.empty() || found == Regions().end() ? nullptr : Find(found->first);
}

bool SelectRegion(const std::string& id) {
    // The whole key goes first, as it could also be the beginning of a longer one.
    const Handle<BonemapSelect> exact = Find(id), region = exact ? exact : FindByBeginning(id);
    if (region)
        region->OnSelect();
    // Tells that the region was found, not that it is selected: Select may still refuse it.
    return bool(region);
}

} // namespace

Handle<FeatureMapSelection> FeatureMapSelection::Instance() {
    return Runtime::Current().Single<FeatureMapSelection>();
}

std::string FeatureMapSelection::TextIdOf(const std::string& key) {
    constexpr std::size_t IdLength = 9, SharedLength = 8; // left and right have one text
    const std::string id = key.substr(0, IdLength);
    // An id that comes back unchanged has no text. If "ABCDEFGHL" has none, the text of "ABCDEFGH"
    // is used for it.
    return Languages::Translated(id) == id ? id.substr(0, SharedLength) : id;
}

Routine FeatureMapSelection::Begin() {
    FeatureMappingManager::Instance()->ActionOnNewRegion = [](SceneObject& object, const std::string& key,
                                                              const SubFeatureMap& region) {
        BonemapSelect& script = object.Add<BonemapSelect>();
        // The ids have to be set before Initialize, which looks the part up by _PartID.
        script._PartID = region.featuremapid;
        script._SubfeatureId = key;
        script._Id = TextIdOf(key);
        script.Initialize();
    };
    FollowSelection();
    FollowRoom();
    co_await NextFrame();
}

Routine FeatureMapSelection::End() {
    FeatureMappingManager::Instance()->ActionOnNewRegion = nullptr;
    Runtime::Current().Drop<FeatureMapSelection>();
    co_await NextFrame();
}

void FeatureMapSelection::FollowSelection() {
    const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    selection->OnSelectionChange.Add(*this, [this, selection] {
        // A region still waited for belonged to the earlier selection.
        _selectAwaited = {};
        const Handle<BonemapSelect> region = Find(_selectedId);
        // Only a region of another part is dropped here. Between regions of the same part, Select
        // does the exchange.
        if (region && region->_PartID != selection->_SelectedPartId())
            DeselectSelectedFeaturemap();
    });
    // In both directions, since a region is kept only while multi-selection is off.
    selection->OnMultiSelectionSwitched.Add(*this, [this](bool) { DeselectSelectedFeaturemap(); });
    FeatureMappingManager::Instance()->OnFeatureMapRemoved.Add(*this, [this](const std::string&) {
        // The region has gone with its map: there is no highlight to take back, just a key to
        // forget.
        if (!Find(_selectedId))
            _selectedId.clear();
    });
}

void FeatureMapSelection::FollowRoom() {
    FollowAction(*this, RoomActions::FeatureMode,
                 [](bool isOn, const std::string& mode, const std::string& parts) {
                     // Calls Show, as FeaturesListener would use the parts selected here and send
                     // the action out again. An unknown mode shows landmarks.
                     Show(KnownIn(parts), isOn,
                          FromName<FeatureMapModes>(Trimmed(mode)).value_or(FeatureMapModes::Landmarks));
                 });
    FollowAction(*this, RoomActions::MapHighlight, [this](const std::string& name) {
        if (!SelectionController::s_MultiSelectionEnabled())
            HighLightSelectedSubfeature(name);
    });
    FollowAction(*this, RoomActions::MapSelect, [this](const std::string& id) {
        // The message may arrive before the region's map has been spawned.
        if (!SelectRegion(id))
            SelectLater(id);
    });
    Maps()->OnFeatureMapSpawned.Add(*this, [this](const std::string&) { _selectAwaited(); });
    FollowAction(*this, RoomActions::MapDeselect, [](const std::string& id) {
        if (const Handle<BonemapSelect> region = Find(id))
            region->OnDeselect(false);
    });
}

void FeatureMapSelection::SelectLater(const std::string& id) {
    // Only one region waits: a later request replaces it.
    _selectAwaited = Cause::Kept([id, self = Handle(this)] {
        // Taken out before the attempt, because a change of selection clears _selectAwaited as
        // well. If this map doesn't have the region, it is put back for the next one.
        const Action<> again = std::exchange(self->_selectAwaited, {});
        if (!SelectRegion(id))
            self->_selectAwaited = again; // that was another part's map
    });
}

void FeatureMapSelection::FeaturesListener(bool isOn, FeatureMapModes mode, Action<> onComplete) {
    // Read once, so that the room gets the same parts that are shown here.
    const std::vector<std::string> parts = SelectedParts();
    Show(parts, isOn, mode, std::move(onComplete));
    ShareAction(RoomActions::FeatureMode, isOn, std::string(NameOf(mode)), TextOf(parts));
}

std::vector<std::string> FeatureMapSelection::SelectedParts() {
    const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    if (!selection || !selection->AreAnyPartsSelected())
        return {};
    return SelectionController::s_MultiSelectionEnabled() ? selection->_SelectedPartsIds()
                                                          : std::vector{selection->_SelectedPartId()};
}

void FeatureMapSelection::Show(const std::vector<std::string>& ids, bool isOn, FeatureMapModes mode,
                               Action<> onComplete) {
    if (!isOn) {
        for (const std::string& id : ids)
            Maps()->DeleteFeatureMap(id);
    } else if (ids.empty()) {
        // No map will be spawned that could report the end, so the caller is told at once.
        onComplete();
    } else if (SelectionController::s_MultiSelectionEnabled() || ids.size() > 1) {
        // The room can name several parts even while multi-selection is off here, hence the test
        // of the number too.
        Maps()->EnableFeatureMaps(ids, mode, MapsOf(ids, mode), CoverUntilDone(std::move(onComplete)));
    } else {
        Maps()->EnableFeatureMap(ids.front(), mode, MapsOf(ids, mode), std::move(onComplete));
    }
}

void FeatureMapSelection::Select(BonemapSelect& region) {
    // Nothing is shared either when selecting isn't allowed.
    if (!AnatomyModule::MaySelect())
        return;
    if (SelectionController::s_MultiSelectionEnabled())
        return SelectionController::Select(region._PartID);
    const Handle<SceneObject> part = AnatomyDataManager::Instance()->SpawnedObject(region._PartID);
    // The region or its part may have gone by now; then the selection here stays as it is.
    if (Regions().contains(region._SubfeatureId) && part) {
        SelectionController::Select(region._PartID);
        // The old region has to be dropped before its key is overwritten, or its highlight could
        // no longer be found. Choosing the same region again leaves it lit.
        if (_selectedId != region._SubfeatureId)
            DeselectSelectedFeaturemap();
        _selectedId = region._SubfeatureId;
        region.EnableHighlight();
        if (region.IsNamed())
            VRLabelManager::CreatePersistentLabel(region._Id, region.Transform());
        OnRegionSelected(_selectedId);
    }
    ShareAction(RoomActions::MapSelect, region._SubfeatureId);
}

void FeatureMapSelection::HighLightSelectedSubfeature(const std::string& key) {
    if (const Handle<BonemapSelect> region = Find(key))
        region->OnSelect();
}

void FeatureMapSelection::DeselectSelectedFeaturemap() {
    // The key is emptied first, so that listeners to OnRegionSelected below get an empty one,
    // which means none.
    const Handle<BonemapSelect> region = Find(std::exchange(_selectedId, {}));
    if (!region)
        return;
    region->DisableHighlight();
    OnRegionSelected(_selectedId);
}

} // namespace Brantor::Anatomy
