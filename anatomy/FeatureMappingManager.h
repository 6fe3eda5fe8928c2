#pragma once

#include "anatomy/BodyRecords.h"
#include "anatomy/ContentLists.h"
#include "core/scheduling/Manager.h"
#include "engine/Errand.h"
#include "engine/Event.h"
#include "engine/OrderedMap.h"
#include "engine/SceneObject.h"
#include "multiuser/wire/WireForm.h"

#include <map>
#include <optional>
#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// The kinds of feature maps, named as in their list.
enum class FeatureMapModes {
    Landmarks,
    Parts,
    Surfaces,
    Muscle_Attachments,
    Segments,
    Impression,
    Lobes,
    Areas,
    Gyri,
    Lobes_Sulci
};
ENUMERATION(FeatureMapModes, Landmarks, Parts, Surfaces, Muscle_Attachments, Segments, Impression, Lobes,
            Areas, Gyri, Lobes_Sulci)

struct FeatureMapAsset : RemoteAssetItem {
    std::vector<ListedRegion> regions;
};

/// A map that is shown in place of its part.
struct FeatureMap {
    std::string id; // the part's
    Engine::Handle<Engine::SceneObject> featuremapObject;
    std::vector<std::string> subfeatureids; // keys of its regions, in the model's order
    Engine::Handle<Engine::Transform> _featuremapParent;
    FeatureMapModes featureMode = FeatureMapModes::Landmarks;
};

/// A region of a map.
struct SubFeatureMap {
    Engine::Handle<Engine::SceneObject> subfeatureObject;
    std::string featuremapid, subfeaturename;
    std::string subfeatureid; // the name's first 9 characters
};

/// A shown map, as scenes store it and rooms share it.
struct FeatureMapInfo {
    std::string _Id, _SystemId;
    FeatureMapModes _FeatureMapMode = FeatureMapModes::Landmarks;
    RECORD(FeatureMapInfo, _Id, _SystemId, _FeatureMapMode)
    WIRE_FORM_OF(FeatureMapInfo, 254, 0, _Id, _FeatureMapMode)
};

/// Shows parts divided into named regions: landmarks, muscle attachments and the like. While a part has a
/// map, that is seen in its place, and whoever hides or shows the part hides or shows the map.
class FeatureMappingManager : public Engine::Tracked, public Manager {
public:
    using Ids = std::vector<std::string>;
    template <class T> using ById = Engine::OrderedMap<std::string, T>;
    using Assets = ById<FeatureMapAsset>; // by part

    /// Made on first use; each opening of a module has its own.
    static Engine::Handle<FeatureMappingManager> Instance();

    /// By system and then by the name of the mode.
    std::map<std::string, std::map<std::string, Assets>> _FeatureMapDictionaries;
    /// Null where a system has none of this kind.
    const Assets* FindAssets(const std::string& systemId, FeatureMapModes mode) const;

    /// In place of the part, and of another map that it may have. What is done with the part's map meanwhile
    /// calls it off. `onComplete` comes in every case.
    void EnableFeatureMap(const std::string& featuremapid, FeatureMapModes featuremapmode,
                          const Assets& featuredict, Engine::Action<> onComplete = {},
                          Engine::Action<Engine::SceneObject&> returnModel = {});
    /// On each of these parts that has one, the last one first. `onComplete` comes once for each; where there
    /// is none at all, only the loading screen closes.
    void EnableFeatureMaps(const Ids& multiselectionsids, FeatureMapModes featuremapmode,
                           const Assets& featuredict, Engine::Action<> onComplete = {});
    /// The part itself is seen again.
    void DeleteFeatureMap(std::string featuremapid);
    void DeleteAllFeatureMaps();

    /// It is on its way, or comes when the connection is back.
    bool IsExpected(const std::string& partId) const { return _expected.contains(partId); }
    const ById<FeatureMap>& featureMapObjects() const { return _FeatureMapObjects; }
    /// By their keys: the first 9 characters of their names, of muscle attachments the whole names.
    const ById<SubFeatureMap>& subFeatureObjects() const { return _SubFeatureObjects; }

    /// Also of those that are on their way.
    std::vector<FeatureMapInfo> GetFeatureMapInfo() const;
    void SpawnFeatureMapsFromScene(const std::vector<FeatureMapInfo>& featureMapInfos);

    /// Gets the part's id.
    Engine::Event<const std::string&> OnFeatureMapSpawned, OnFeatureMapRemoved;
    /// Makes a region selectable: gets its object, its key and what is known of it.
    Engine::Action<Engine::SceneObject&, const std::string&, const SubFeatureMap&> ActionOnNewRegion;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    struct Request;

    void TakeList(const std::string& text);
    std::optional<Request> Expect(const std::string& partId, FeatureMapModes mode);
    bool TakeMap(const Request& request, Engine::SceneObject& object);
    void ListRegions(FeatureMap& map);
    void GiveUp(const Request& request, int waived);
    void FollowParts();
    void ChangeFeatureMapGender(Gender gender);

    ById<FeatureMap> _FeatureMapObjects;
    ById<SubFeatureMap> _SubFeatureObjects;
    struct Expected {
        FeatureMapModes mode;
        Engine::Errand errand; // none while the part itself is still on its way, or for a late map
        Engine::Errand late;   // for one that a broken connection holds back
    };
    std::map<std::string, Expected> _expected; // by part
};

} // namespace Brantor::Anatomy
