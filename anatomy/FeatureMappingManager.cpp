/*
 * Shows feature maps in the place of spawned parts and removes them again. Expect enters a part in
 * _expected, with an errand while its model loads; TakeMap then moves it to _FeatureMapObjects and
 * lists its regions in _SubFeatureObjects, and GiveUp deals with a load that brought nothing. Each
 * request watches its errand, so that an answer overtaken by a newer request or a deletion is
 * turned away. Begin reads the addresses first and then ties the maps to changes of mode, gender
 * and parts.
 */
#include "anatomy/FeatureMappingManager.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy/CoverUntilDone.h"
#include "anatomy/ItemIds.h"
#include "anatomy/RegionalManager.h"
#include "core/content/RemoteContentLoader.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "engine/Log.h"
#include "multiuser/bus/Arriving.h"
#include "ui/services/LateContent.h"
#include "ui/services/LoadingUIManager.h"

#include <string_view>

using namespace Engine;
using Brantor::Scheduling::Coroutines::CoroutineInvoker;

namespace Brantor::Anatomy {

/// For a part's map, which is on its way.
struct FeatureMappingManager::Request {
    std::string partId;
    FeatureMapModes mode;
    // Tested when the answer comes. It stops holding once the entry in _expected is replaced or
    // erased.
    Errand::Watch isExpected;
    Arriving map = {};
};

namespace {

constexpr std::size_t IdLength = 9; // the name goes on behind it

/// The objects of the regions; none where a model isn't built like a map.
std::vector<Engine::Transform*> RegionsOf(const SceneObject& map) {
    // The regions are two levels down, below the root's first child; other children of the root
    // are not looked at. For a root without children its own empty list serves as the answer.
    const std::vector<Engine::Transform*>& holder = map.Transform().Children();
    return holder.empty() ? holder : holder.front()->Children();
}

} // namespace

Handle<FeatureMappingManager> FeatureMappingManager::Instance() {
    return Runtime::Current().Single<FeatureMappingManager>();
}

Routine FeatureMappingManager::Begin() {
    // Awaited before the handlers are added, because they look up addresses in what TakeList
    // fills. If the list can't be read, FindAssets finds nothing and no map is asked for.
    co_await RemoteContentLoader::LoadAsset<std::string>("Assets/AddressablesFeaturesMapsTest.xml",
                                                         [this](const std::string& text) { TakeList(text); });
    const Handle<RegionalManager> regional = RegionalManager::Instance();
    regional->OnSameGender.Add(*this, [this](bool isMerged) {
        if (!isMerged)
            DeleteAllFeatureMaps();
    });
    regional->OnGenderSpawned.Add(*this, [this](Gender gender) { ChangeFeatureMapGender(gender); });
    FollowParts();
}

/// A map that was asked for before its part has come follows it.
void FeatureMappingManager::FollowParts() {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    data->OnModelModeLeaving.Add(*this, [this] { DeleteAllFeatureMaps(); });
    if (const Handle<AnatomyModule> module = AnatomyModule::Instance()) {
        module->OnModeLeaves.Add(*this, [this](ModelModes mode) {
            if (mode == ModelModes::Model)
                DeleteAllFeatureMaps();
        });
    }
    data->OnPartSpawned.Add(*this, [this](const std::string& id) {
        const auto expected = _expected.find(id);
        // An entry without an errand is one that Expect left waiting for its part. One under way
        // is loading already and must not be asked for twice. The empty system id is worked out
        // from the part's id later.
        if (expected != _expected.end() && !expected->second.errand.IsUnderWay())
            SpawnFeatureMapsFromScene({{id, "", expected->second.mode}});
    });
    data->OnPartBundleDespawn.Add(*this, [this, data] {
        // Forgets waiting maps whose parts are no longer shown. Those under way are left to
        // TakeMap and GiveUp.
        std::erase_if(_expected, [&](const auto& entry) {
            return !entry.second.errand.IsUnderWay() && !data->IsShown(entry.first);
        });
    });
}

Routine FeatureMappingManager::End() {
    // Has to come before Drop, after which this object may be gone and its members must not be
    // touched.
    DeleteAllFeatureMaps();
    Runtime::Current().Drop<FeatureMappingManager>();
    co_await NextFrame();
}

void FeatureMappingManager::TakeList(const std::string& text) {
    LoadFeatures list;
    if (const Result<> read = list.LoadFeaturesText(text); !read)
        return Log::Error("The list of feature maps: " + read.Why());
    for (const FeatureMaps& system : list.featuremap) {
        for (const FeatureCategories& category : system.featurecategories) {
            // The category has to be spelled like the name of a FeatureMapModes value, since
            // FindAssets looks it up by NameOf(mode).
            Assets& assets = _FeatureMapDictionaries[system.systemid][category.featuremapcategory];
            for (const std::string& path : category.featurepaths) {
                if (const std::optional<RemoteAssetItem> asset = AddressIn(path))
                    assets.Add(asset->_Id, FeatureMapAsset{*asset, RegionsIn(path)});
            }
        }
    }
}

// Null if the list has nothing for this system or mode; callers then ask for no map.
const FeatureMappingManager::Assets* FeatureMappingManager::FindAssets(const std::string& systemId,
                                                                       FeatureMapModes mode) const {
    const auto system = _FeatureMapDictionaries.find(systemId);
    if (system == _FeatureMapDictionaries.end())
        return nullptr;
    const auto assets = system->second.find(std::string(NameOf(mode)));
    return assets == system->second.end() ? nullptr : &assets->second;
}

// Ends in one of three ways: a part that isn't shown leaves no trace; one that is shown but not
// spawned gets an entry without an errand, which OnPartSpawned picks up; a spawned one gets an
// errand and a request to load with.
std::optional<FeatureMappingManager::Request> FeatureMappingManager::Expect(const std::string& partId,
                                                                            FeatureMapModes mode) {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    if (!data->IsShown(partId))
        return std::nullopt;
    // Replaces an earlier entry along with its errand, so an older load for the same part is
    // refused when it arrives.
    Expected& expected = _expected[partId] = {mode, {}, {}};
    const auto* part = data->_SpawnedParts.Find(partId);
    if (!part)
        return std::nullopt;
    (*part)->_PartStateData()->_IsFeatureMap = true;
    expected.errand = Errand(*this);
    return Request{partId, mode, expected.errand.Watched()};
}

void FeatureMappingManager::EnableFeatureMap(const std::string& featuremapid, FeatureMapModes featuremapmode,
                                             const Assets& featuredict, Action<> onComplete,
                                             Action<SceneObject&> returnModel) {
    const FeatureMapAsset* asset = featuredict.Find(featuremapid);
    const std::optional<Request> request = asset ? Expect(featuremapid, featuremapmode) : std::nullopt;
    if (!request)
        return onComplete();
    // The manager may have gone during the load. Nobody would own the object then, so it is
    // destroyed.
    const auto take = [self = Handle(this), request = *request, returnModel](SceneObject& object) {
        if (!self)
            object.Destroy();
        else if (self->TakeMap(request, object))
            returnModel(object);
    };
    // Runs after the load, whether a map came or not. After a success GiveUp does nothing, because
    // TakeMap has erased the entry that the request watches. The waived count is read here, before
    // loading, and not when this action runs.
    const auto end = [self = Handle(this), request = *request, onComplete,
                      waived = Runtime::Current().RemoteAssets().Waived()] {
        if (!self)
            return;
        self->GiveUp(request, waived);
        onComplete();
    };
    LateContent::Instance()->TellWhile([isExpected = request->isExpected] { return bool(isExpected); });
    CoroutineInvoker::Instance()->EnlistSequenceFeature(
        {RemoteContentLoader::InstatiateObject(asset->_Address, take), end});
}

void FeatureMappingManager::EnableFeatureMaps(const Ids& multiselectionsids, FeatureMapModes featuremapmode,
                                              const Assets& featuredict, Action<> onComplete) {
    std::vector<Request> requests;
    Ids ids;
    for (auto id = multiselectionsids.rbegin(); id != multiselectionsids.rend(); ++id) {
        // Old maps go at once here, even for ids without a listed map, whereas EnableFeatureMap
        // leaves the old one in place until TakeMap has the new one.
        DeleteFeatureMap(*id);
        const std::optional<Request> request =
            featuredict.contains(*id) ? Expect(*id, featuremapmode) : std::nullopt;
        // Both lists grow together, so the place that the loader gives with an object finds the
        // right request.
        if (request) {
            requests.push_back(*request);
            ids.push_back(*id);
        }
    }
    if (requests.empty())
        return LoadingUIManager::TryRunInstanceMethod(
            [](LoadingUIManager& screen) { screen.CloseLoadingScreen(); });
    const auto take = [self = Handle(this), requests](SceneObject& object, const FeatureMapAsset&,
                                                      int place) {
        self ? void(self->TakeMap(requests[std::size_t(place)], object)) : object.Destroy();
    };
    const auto end = [self = Handle(this), requests, onComplete,
                      waived = Runtime::Current().RemoteAssets().Waived()] {
        // onComplete is called for each request, and the manager is tested on each round because
        // such a call may end it.
        for (const Request& request : requests) {
            if (!self)
                return;
            self->GiveUp(request, waived);
            onComplete();
        }
    };
    CoroutineInvoker::Instance()->EnlistSequenceFeature(
        {RemoteContentLoader::InstatiateListOfObjectsFromDictinary(
             ids, featuredict,
             [](const Assets& assets, const std::string& id) { return assets.Find(id)->_Address; }, take, {},
             ShowProgress),
         end});
}

bool FeatureMappingManager::TakeMap(const Request& request, SceneObject& object) {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    const auto* part = data->_SpawnedParts.Find(request.partId);
    // Refuses an answer that is no longer wanted, whose part has gone meanwhile, or whose model
    // has no regions. The last test also guarantees the first child that is used below.
    if (!request.isExpected || !part || RegionsOf(object).empty()) {
        object.Destroy();
        return false;
    }
    DeleteFeatureMap(request.partId); // an earlier one, and what is expected
    Engine::Transform& place = object.Transform();
    // Clears the model's own offset, so that the place copied from the part alone decides where
    // the map stands.
    place.Children().front()->SetLocalPosition(Vector3(0));
    place.Children().front()->SetLocalEuler(Vector3(0));
    place.SetParent(data->GetParentTransformOfSpawnedPart(request.partId).Get());
    data->CopyTransformValuesFromPart(place, request.partId);

    FeatureMap& map =
        _FeatureMapObjects
            .Add(request.partId, FeatureMap{request.partId, object, {}, place.Parent(), request.mode})
            .first;
    // The map is registered before its regions are, as their keys are kept in the stored entry for
    // DeleteFeatureMap.
    ListRegions(map);
    (*part)->ShowThrough(object);
    // The part may have been faded before its map came, so the map has to be given the same look,
    // once the part knows of it.
    if ((*part)->_Fade())
        data->FadeOutPartInScene(request.partId);
    // Told last, so that listeners find the map and its regions in place.
    OnFeatureMapSpawned(request.partId);
    return true;
}

void FeatureMappingManager::ListRegions(FeatureMap& map) {
    for (const Engine::Transform* child : RegionsOf(*map.featuremapObject)) {
        const std::string& name = child->Object().Name();
        const SubFeatureMap region{child->Object(), map.id, name, name.substr(0, IdLength)};
        // For "N01710190 head" the key is the whole name with Muscle_Attachments and "N01710190"
        // otherwise. A name shorter than nine characters is taken whole.
        const std::string key =
            map.featureMode == FeatureMapModes::Muscle_Attachments ? name : region.subfeatureid;
        // A key that is taken already is not noted for this map, so deleting the map won't erase a
        // region that another one has entered. ActionOnNewRegion is called in both cases.
        if (_SubFeatureObjects.Add(key, region).second)
            map.subfeatureids.push_back(key);
        ActionOnNewRegion(child->Object(), key, region);
    }
}

/// `waived` is what `RemoteAssets::Waived` has said before.
void FeatureMappingManager::GiveUp(const Request& request, int waived) {
    // The map has been taken, or a newer request or a deletion has overtaken this one.
    if (!request.isExpected)
        return;
    const std::string id = request.partId; // the request may go with what is expected
    const Handle<PartState> part = AnatomyDataManager::Instance()->GetPartState(id);
    part->ShowThrough(part->FeatureMapObject()); // it keeps an earlier one
    Expected& expected = _expected[id];
    // Without an errand the entry counts as waiting again, so a new spawn of the part asks once
    // more. The other errand is for content that comes late.
    expected = {request.mode, {}, Errand(*this)};
    const Assets* assets = FindAssets(SystemIdOf(ItemIdOf(id)), request.mode);
    const FeatureMapAsset* asset = assets ? assets->Find(id) : nullptr;
    const auto enable = [this, id, mode = request.mode] { SpawnFeatureMapsFromScene({{id, "", mode}}); };
    // With no address to wait for, or if Bring declines, the map is no longer expected.
    if (!asset || !LateContent::Instance()->Bring({asset->_Address}, waived, expected.late.Watched(), enable))
        _expected.erase(id);
}

// Takes the id by value: callers pass keys of the very containers that are erased from here.
void FeatureMappingManager::DeleteFeatureMap(std::string featuremapid) {
    const bool wasExpected = _expected.erase(featuremapid) > 0;
    const FeatureMap* map = _FeatureMapObjects.Find(featuremapid);
    if (!map && !wasExpected)
        return;
    if (const Handle<PartState> part = AnatomyDataManager::Instance()->GetPartState(featuremapid))
        part->ShowThrough(nullptr);
    // A map that was merely expected ends here, without OnFeatureMapRemoved, since it was never
    // announced as spawned.
    if (!map)
        return;
    for (const std::string& key : map->subfeatureids)
        _SubFeatureObjects.Erase(key);
    if (map->featuremapObject)
        map->featuremapObject->Destroy();
    _FeatureMapObjects.Erase(featuremapid);
    // Comes after the erasing, so listeners no longer find the map.
    OnFeatureMapRemoved(featuremapid);
}

void FeatureMappingManager::DeleteAllFeatureMaps() {
    // Starts again from the first entry each time, because every call erases the one it was given.
    // A part that has both a map and an expected one loses both in this first loop.
    while (!_expected.empty())
        DeleteFeatureMap(_expected.begin()->first);
    while (!_FeatureMapObjects.IsEmpty())
        DeleteFeatureMap(_FeatureMapObjects.begin()->first);
}

void FeatureMappingManager::ChangeFeatureMapGender(Gender gender) {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    // A copy, as the loop deletes from the original; it also keeps the mode readable after the
    // deletion.
    const ById<FeatureMap> shown = _FeatureMapObjects;
    for (const auto& [id, map] : shown) {
        const PartInfo* part = data->_partInfos.Find(id);
        // On a change to FEMALE, a MALE part's map gives way to that of its opposite in the same
        // mode. Shared parts and those without an opposite keep theirs.
        if (part->_Gender == gender || part->_Gender == Gender::SHARED || part->_OppositeGenderId.empty())
            continue;
        DeleteFeatureMap(id);
        if (const Assets* assets = FindAssets(part->_SystemId, map.featureMode))
            EnableFeatureMap(part->_OppositeGenderId, map.featureMode, *assets);
    }
}

std::vector<FeatureMapInfo> FeatureMappingManager::GetFeatureMapInfo() const {
    std::vector<FeatureMapInfo> infos;
    const auto add = [&](const std::string& id, FeatureMapModes mode) {
        infos.push_back({id, SystemIdOf(ItemIdOf(id)), mode});
    };
    for (const auto& [id, map] : _FeatureMapObjects) {
        // While a replacement is on its way, the part is reported once, with the mode that is
        // expected.
        if (!_expected.contains(id))
            add(id, map.featureMode);
    }
    for (const auto& [id, expected] : _expected)
        add(id, expected.mode);
    return infos;
}

void FeatureMappingManager::SpawnFeatureMapsFromScene(const std::vector<FeatureMapInfo>& featureMapInfos) {
    std::map<std::string_view, const FeatureMapInfo*> lastOfPart; // which would replace those before
    for (const FeatureMapInfo& info : featureMapInfos)
        lastOfPart[info._Id] = &info;
    for (const FeatureMapInfo& info : featureMapInfos) {
        // Of A, B, A the first A is skipped, so B and then the second A are asked for.
        if (lastOfPart[info._Id] != &info)
            continue;
        // A room doesn't tell the system.
        const std::string system = info._SystemId.empty() ? SystemIdOf(ItemIdOf(info._Id)) : info._SystemId;
        if (const Assets* assets = FindAssets(system, info._FeatureMapMode))
            EnableFeatureMap(info._Id, info._FeatureMapMode, *assets);
    }
}

} // namespace Brantor::Anatomy
