#pragma once

#include "anatomy/GroupInfo.h"
#include "anatomy/ItemTable.h"
#include "anatomy/PartState.h"
#include "anatomy/PartTexts.h"
#include "anatomy/SubSystemState.h"
#include "anatomy/SystemState.h"
#include "core/scheduling/Manager.h"
#include "engine/OrderedMap.h"

#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// All that is known about the body while a module shows it: the table of names, the structure, and which
/// parts are in the scene. Every opening of a module has one of its own.
class AnatomyDataManager : public Engine::Tracked, public Manager {
public:
    using Ids = std::vector<std::string>;
    template <class T> using ById = Engine::OrderedMap<std::string, T>;

    /// Made on first use.
    static Engine::Handle<AnatomyDataManager> Instance();
    /// Begins to read what the next opening of a module needs, while the user still sees something else.
    static void Prepare();

    // The table of names, in parallel columns.
    Ids DataID, DataName, DataInfo, DataLatin, DataMaxFileName, DataPartOfMaleOrFemale, DataChild,
        DataDisease, DataChildOrder;
    ById<ChildrenDataIdsList> DataIdChildrenDict;

    // The structure, in the order of its document.
    ById<SystemInfo> _systemInfos;
    ById<SubSystemInfo> _subSystemInfos;
    ById<PartInfo> _partInfos;
    ById<SubPartInfo> _subPartInfos;
    ById<PartState> _partStates;
    ById<SubSystemState> _subSystemStates;
    ById<SystemState> _systemStates;
    /// None for an unknown id.
    Engine::Handle<PartState> GetPartState(const std::string& partId);
    /// The id of the part that a subpart belongs to; of anything else its own.
    std::string WholePartOf(const std::string& id) const;
    /// Of a part or a subpart; none while it isn't in the scene.
    Engine::Handle<Engine::SceneObject> SpawnedObject(const std::string& id) const;
    /// What is seen of it, which for a part may be a feature map in its place.
    Engine::Handle<Engine::SceneObject> ShownObject(const std::string& id);

    // What is in the scene, in the order in which it came.
    ById<Engine::Handle<PartState>> _SpawnedParts;
    ById<Engine::Handle<SubSystemState>> _SpawnedSubSystems;
    ById<Engine::Handle<SystemState>> _SpawnedSystems;

    /// Models that are on their way. Only those that are still expected when they arrive come into the scene:
    /// a despawn also calls off what hasn't come yet.
    void ExpectParts(const Ids& ids);
    bool IsExpected(const std::string& id) const { return _expectedParts.contains(id); }
    /// In the scene, or expected there.
    bool IsShown(const std::string& id) const { return _SpawnedParts.contains(id) || IsExpected(id); }
    Ids ShownParts() const;

    /// Takes in a part's model, at its remembered pose. A second one for the same part is released.
    void SpawnPart(const std::string& id, Engine::SceneObject& object,
                   const Engine::Action<const std::string&>& conditionToFadeIn = {});
    void DespawnPart(std::string id, bool resetState);
    void DespawnParts(Ids ids, bool resetState);

    /// Leaves the full model, whose parts come back with `SelectModelMode`; hidden ones don't.
    void DeleteAndCacheSpawnedParts();
    void DeleteAndClearCachedSpawnedParts();
    void SelectModelMode(Engine::Action<> onComplete = {});
    /// The scene's parts are those that the full model shows next.
    void CachePartsFromScene(const std::vector<PartStateData>& parts);
    /// A known part comes like this next.
    void ExpectLike(const PartStateData& saved);
    Ids _CachedParts;
    /// How a user with a headset has arranged the systems.
    std::vector<GroupInfo> _CachedGroupInfos;

    Engine::Handle<Engine::Transform> _ModelHolder() const { return _modelHolder; }
    /// Comes before the start.
    void SetModelHolder(Engine::Transform& holder) { _modelHolder = holder; }
    void SetSystemActive(const std::string& id, bool state);
    /// The holder of the part's subsystem, while that has spawned parts.
    Engine::Handle<Engine::Transform> GetParentTransformOfSpawnedPart(const std::string& partId);
    void CopyTransformValuesFromPart(Engine::Transform& target, const std::string& partId);

    Engine::Event<> OnModelModeLeaving, OnModelModeCached;     // around the end of its parts
    Engine::Event<> OnModelModeReturning, OnModelModeSelected; // before and after they have come back
    Engine::Event<const std::string&> OnPartSpawned, OnPartDespawned;
    Engine::Event<const PartState&> OnPartPulled; // out of its place, or back there
    Engine::Event<> OnPartBundleDespawn;          // once for many
    Engine::Event<const std::string&> FadeOutPartInScene;
    Engine::Event<> OnBodyMissing; // its documents can't be fetched or read
    /// Makes a part or a subpart selectable: its object, its id, the state of the part, and whether it is a
    /// subpart.
    Engine::Action<Engine::SceneObject&, const std::string&, PartState&, bool> ActionOnNewPart;

private:
    /// Also when the content is missing or damaged: the user has been told then, and the module closes.
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void TakeItems(DataHolder table);
    Engine::Routine TakeStructure(LoadAnatomyData structure);
    // These refuse an id that is there already, and what stands below something unknown.
    bool AddSystem(const SystemInfo& info);
    bool AddSubSystem(const SubSystemInfo& info);
    bool AddPart(const PartInfo& info);
    bool AddSubPart(const SubPartInfo& info);
    void PlaceInScene(const PartState& part, Engine::SceneObject& object);
    void AddSubParts(PartState& part);
    void ListAsSpawned(const PartInfo& info);
    void UnlistSpawned(const PartInfo& info);

    Engine::Handle<Engine::Transform> _modelHolder;
    PartTexts _texts;
    ById<bool> _expectedParts;
};

} // namespace Brantor::Anatomy
