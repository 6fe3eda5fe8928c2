/*
 * Reads the table of names and the body's structure, builds an info and a state for what they
 * list, and then tracks which parts stand in the scene. Reading can begin ahead through Prepare,
 * and Begin waits for it before it fills the tables. Records go in from systems down to subparts,
 * since a record is refused when its parent isn't known yet. A part is first expected, then
 * spawned into its subsystem's holder, and despawned again, while its state stays behind in
 * _partStates. The ids in _CachedParts carry the shown parts over while the mode is away.
 */
#include "anatomy/AnatomyDataManager.h"

#include "anatomy/AnatomyModule.h"
#include "anatomy/CoverUntilDone.h"
#include "anatomy/RegionalManager.h"
#include "core/ModuleSwitch.h"
#include "core/Platform.h"
#include "core/content/LoadedModels.h"
#include "core/content/RemoteContentLoader.h"
#include "engine/Log.h"
#include "engine/Tasks.h"

#include <set>
#include <string_view>

namespace Brantor::Anatomy {

using namespace Engine;

namespace {

struct Documents {
    DataHolder table;
    LoadAnatomyData structure;
    std::string why; // one can't be read; empty when all went well
};

/// Beside the frame loop, since they are large.
Routine Read(std::shared_ptr<Documents> documents) {
    // These live in the routine's frame, so the callbacks can fill them by reference while it
    // waits.
    std::string items, structure;
    co_await RemoteContentLoader::LoadAsset<std::string>("Assets/Items.xml",
                                                         [&](const std::string& text) { items = text; });
    co_await RemoteContentLoader::LoadAsset<std::string>("Assets/AnatomyDataInfo.xml",
                                                         [&](const std::string& text) { structure = text; });
    // The task gets copies of both texts and of the shared pointer, so nothing it works on depends
    // on this routine. The structure is parsed only if the table could be read, so `why` names the
    // first failure.
    co_await Runtime::Current().Tasks().Run([=] {
        if (const Result<> read = documents->table.Load(items); !read)
            documents->why = "The table of the body's names: " + read.Why();
        else if (const Result<> read = documents->structure.LoadXMLFromString(structure); !read)
            documents->why = "The body's structure: " + read.Why();
    });
}

bool IsVR() { return Platform::Current()._IsVR(); }

/// Begins with the documents and the models that the next opening of a module shows first.
struct ReadAhead : Tracked {
    // Declared before `reading`, because members are initialised in this order and Run is handed
    // this pointer.
    std::shared_ptr<Documents> documents = std::make_shared<Documents>();
    Running reading = Runtime::Current().Scene().Routines().Start(Run(documents));

private:
    // Static and with its own share of the documents, so it needs nothing of the ReadAhead that
    // started it.
    static Routine Run(std::shared_ptr<Documents> documents) {
        co_await Read(documents);
        if (IsVR())
            co_return; // nothing is shown there at first
        for (const PartInfo& part : documents->structure._PartInfos) {
            if (part._SystemId == "S01")
                LoadedModels::Instance()->Load(part._Address);
        }
    }
};

SceneObject& CreateHolder(const std::string& name, Transform* parent, const Vector3& position,
                          const Vector3& degrees) {
    // The parent is given at creation, so the local position and angles below count from it.
    SceneObject& holder = Runtime::Current().Scene().Create(name, parent);
    holder.Transform().SetLocalPosition(position);
    holder.Transform().SetLocalEuler(degrees);
    return holder;
}

/// A model for phones and headsets that the ultrasound probe alone can touch.
bool IsPickingLeftOut() {
    const Platform& platform = Platform::Current();
    return ModuleSwitch::Current()._AppModule == AppModule::Ultrasound &&
           (platform.product == ProductType::android || platform.product == ProductType::vr_android);
}

// ExpectLike asks this of a saved record. One bad vector among the three is enough to give up the
// whole pose.
bool HasFinitePose(const PartStateData& part) {
    return IsFinite(part._LocalPositon) && IsFinite(part._LocalRotation) && IsFinite(part._LocalScale);
}

} // namespace

Handle<AnatomyDataManager> AnatomyDataManager::Instance() {
    return Runtime::Current().Single<AnatomyDataManager>();
}

void AnatomyDataManager::Prepare() { Runtime::Current().Single<ReadAhead>(); }

Routine AnatomyDataManager::Begin() {
    const Handle<ReadAhead> ahead = Runtime::Current().Single<ReadAhead>();
    // Own share of the documents, as the ReadAhead is dropped below while they are still needed.
    const std::shared_ptr<Documents> documents = ahead->documents;
    co_await _texts.Load();
    co_await ahead->reading;
    // The documents are moved out next, so this ReadAhead has nothing left to give to another
    // opening.
    Runtime::Current().Drop<ReadAhead>();
    if (documents->why.empty()) {
        TakeItems(std::move(documents->table));
        co_await TakeStructure(std::move(documents->structure));
    } else {
        // The tables stay empty then, and Begin still ends normally. Listeners learn of it through
        // OnBodyMissing.
        Log::Error(documents->why);
        OnBodyMissing();
    }
}

void AnatomyDataManager::TakeItems(DataHolder table) {
    // Has to come first, as it reads the columns that the lines below move out of the table.
    DataIdChildrenDict = RowsById(table);
    DataID = std::move(table.DataID);
    DataName = std::move(table.DataName);
    DataInfo = std::move(table.DataInfo);
    DataLatin = std::move(table.DataLatin);
    DataMaxFileName = std::move(table.DataMaxFileName);
    DataPartOfMaleOrFemale = std::move(table.DataPartOfMaleOrFemale);
    DataChild = std::move(table.DataChild);
    DataDisease = std::move(table.DataDisease);
    DataChildOrder = std::move(table.DataChildOrder);
}

// Takes the structure by value, so the records stay alive in the routine's frame across the frames
// it waits for.
Routine AnatomyDataManager::TakeStructure(LoadAnatomyData structure) {
    const std::size_t total = structure._SystemInfos.size() + structure._SubSystemInfos.size() +
                              structure._PartInfos.size() + structure._SubPartInfos.size();
    std::size_t step = 0;
    // A record that is refused is no step.
    const auto count = [&](bool isTaken, const std::string& id) {
        // A refused record leaves `step` alone, so the progress stops further below 1 for each of
        // them.
        if (!isTaken) {
            Log::Error("The body's structure lists " + id + " twice, or below what it doesn't list");
            return false;
        }
        // Reported before the step is counted: four good records give 0, 0.25, 0.5 and 0.75. The
        // total can't be zero here, since there is a record to count.
        ShowProgress(float(step) / float(total));
        ++step;
        return true;
    };
    constexpr std::size_t Few = 100, Many = 1000; // records a frame
    for (const SystemInfo& info : structure._SystemInfos)
        count(AddSystem(info), info._Id);
    for (const SubSystemInfo& info : structure._SubSystemInfos) {
        // `step` runs on through all four loops: after 5 systems the first wait comes with the
        // 95th subsystem taken. Asking count first matters, because `step` stands still on refused
        // records and a row of them at 100 would otherwise cost a frame each.
        if (count(AddSubSystem(info), info._Id) && step % Few == 0)
            co_await NextFrame();
    }
    for (const PartInfo& info : structure._PartInfos) {
        if (count(AddPart(info), info._Id) && step % Many == 0)
            co_await NextFrame();
    }
    for (const SubPartInfo& info : structure._SubPartInfos) {
        if (count(AddSubPart(info), info._Id) && step % Few == 0)
            co_await NextFrame();
    }
}

bool AnatomyDataManager::AddSystem(const SystemInfo& info) {
    // Of two records with the same id the first one stays, and no second holder is made.
    if (!_systemInfos.Add(info._Id, info).second)
        return false;
    _systemStates.Add(info._Id, info._Id,
                      CreateHolder(info._Id, _modelHolder.Get(), AnatomyModule::_ModelOffset, Vector3(0)));
    return true;
}

bool AnatomyDataManager::AddSubSystem(const SubSystemInfo& info) {
    SystemState* system = _systemStates.Find(info._ParentSystemId);
    // The parent is checked before the info is added, so a refused subsystem leaves no trace in
    // _subSystemInfos.
    if (!system || !_subSystemInfos.Add(info._Id, info).second)
        return false;
    _subSystemStates.Add(
        info._Id, info._Id,
        CreateHolder(info._Id, &system->_Object->Transform(), info._LocalPosition, info._LocalRotation));
    return true;
}

bool AnatomyDataManager::AddPart(const PartInfo& info) {
    // Adding comes last for the same reason. That both parents exist is what lets ListAsSpawned
    // and UnlistSpawned use their lookups unchecked.
    if (!_systemStates.contains(info._SystemId) || !_subSystemStates.contains(info._SubSystemId) ||
        !_partInfos.Add(info._Id, info).second)
        return false;
    _partStates.Add(info._Id, info);
    return true;
}

bool AnatomyDataManager::AddSubPart(const SubPartInfo& info) {
    // Subparts get no state of their own. Their objects are found by name once the whole part is
    // spawned.
    return _partInfos.contains(info._ParentPartId) && _subPartInfos.Add(info._Id, info).second;
}

Routine AnatomyDataManager::End() {
    for (auto& [id, system] : _systemStates) {
        if (system._Object)
            system._Object->Destroy(); // with all below
    }
    ActionOnNewPart = {};
    LoadedModels::Instance()->Release();
    // No member is used after this, as the runtime gives up its hold on the manager here.
    Runtime::Current().Drop<AnatomyDataManager>();
    co_await NextFrame();
}

Handle<PartState> AnatomyDataManager::GetPartState(const std::string& partId) {
    // Null for an unknown id, and for a subpart's id too, since only whole parts have states.
    return _partStates.Find(partId);
}

std::string AnatomyDataManager::WholePartOf(const std::string& id) const {
    const SubPartInfo* subpart = _subPartInfos.Find(id);
    // An id that isn't a subpart's comes back as it is, even if no part has it.
    return subpart ? subpart->_ParentPartId : id;
}

Handle<SceneObject> AnatomyDataManager::SpawnedObject(const std::string& id) const {
    const std::string partId = WholePartOf(id);
    const Handle<PartState>* part = _SpawnedParts.Find(partId);
    if (!part)
        return nullptr;
    if (partId == id)
        return (*part)->_PartObject;
    for (const Handle<SceneObject>& object : (*part)->_SubPartsObjects) {
        // Compares the beginning only, as the object's name goes on behind the id. The handle is
        // checked because the object may be gone already.
        if (object && object->Name().starts_with(id))
            return object;
    }
    return nullptr;
}

Handle<SceneObject> AnatomyDataManager::ShownObject(const std::string& id) {
    const Handle<PartState> part = GetPartState(id);
    return part ? part->ShownObject() : SpawnedObject(id);
}

void AnatomyDataManager::ExpectParts(const Ids& ids) {
    // Used as a set: the key counts, and an id given twice is listed once.
    for (const std::string& id : ids)
        _expectedParts[id] = true;
}

AnatomyDataManager::Ids AnatomyDataManager::ShownParts() const {
    Ids ids;
    for (const auto& [id, part] : _SpawnedParts)
        ids.push_back(id);
    for (const auto& [id, isExpected] : _expectedParts)
        ids.push_back(id);
    return ids;
}

void AnatomyDataManager::SpawnPart(const std::string& id, SceneObject& object,
                                   const Action<const std::string&>& conditionToFadeIn) {
    // Comes before the checks, so that an object refused below is no longer expected either.
    _expectedParts.Erase(id);
    PartState* part = _partStates.Find(id);
    // Takes charge of the object: for an unknown part, or one that is already there, it is
    // destroyed.
    if (!part || _SpawnedParts.contains(id))
        return object.Destroy();
    _SpawnedParts[id] = part;
    part->_PartObject = object;
    PlaceInScene(*part, object);
    if (!IsPickingLeftOut())
        AddSubParts(*part);
    ActionOnNewPart(object, id, *part, false);
    // Called before _Fade is read, so what it changes there still counts.
    conditionToFadeIn(id);
    if (part->_Fade())
        FadeOutPartInScene(id);
    // Sets the value the state already has, now that there is an object to apply it to.
    part->ShowBeside(part->ShownBeside());
    part->UpdateShown();
    // Listed before OnPartSpawned, so listeners already find the part under its system and
    // subsystem.
    ListAsSpawned(part->_PartInfo());
    OnPartSpawned(id);
}

void AnatomyDataManager::PlaceInScene(const PartState& part, SceneObject& object) {
    // The parent comes first, as the pose is local to the subsystem's holder. The scale is set to
    // 1, whatever _LocalScale the state holds.
    object.Transform().SetParent(&part.GetSubSystemObject()->Transform());
    object.Transform().SetLocalPosition(part._PartStateData()->_LocalPositon);
    object.Transform().SetLocalEuler(part._PartStateData()->_LocalRotation);
    object.Transform().SetLocalScale(Vector3(1));
}

void AnatomyDataManager::AddSubParts(PartState& part) {
    constexpr std::size_t IdLength = 9; // the name goes on behind it
    for (const Engine::Transform* child : part._PartObject->Transform().Children()) {
        SceneObject& object = child->Object();
        // A name of 14 characters is looked up by its first 9, a shorter one than 9 as a whole.
        // Children whose id isn't listed are passed over and remain plain parts of the model.
        const std::string id = object.Name().substr(0, IdLength);
        if (!_subPartInfos.contains(id))
            continue;
        part._SubPartsObjects.push_back(object);
        ActionOnNewPart(object, id, part, true);
    }
}

void AnatomyDataManager::ListAsSpawned(const PartInfo& info) {
    SubSystemState& subsystem = *_subSystemStates.Find(info._SubSystemId);
    SystemState& system = *_systemStates.Find(info._SystemId);
    subsystem.AddPart(info._Id);
    // Repeated for each part of the subsystem, which merely sets the same entry again.
    _SpawnedSubSystems[info._SubSystemId] = subsystem;
    system.AddSubSystem(info._SubSystemId);
    system.AddPart(info._Id);
    _SpawnedSystems[info._SystemId] = system;
}

void AnatomyDataManager::UnlistSpawned(const PartInfo& info) {
    SystemState& system = *_systemStates.Find(info._SystemId);
    // The subsystem goes first, since its callback also takes it out of the system. Both leave the
    // spawned lists only if RemovePart calls back.
    _subSystemStates.Find(info._SubSystemId)->RemovePart(info._Id, [&] {
        _SpawnedSubSystems.Erase(info._SubSystemId);
        system.RemoveSubSystem(info._SubSystemId);
    });
    system.RemovePart(info._Id, [&] { _SpawnedSystems.Erase(info._SystemId); });
}

// The id is a copy, so it outlasts the entries erased here even if the caller passed one of their
// keys.
void AnatomyDataManager::DespawnPart(std::string id, bool resetState) {
    // Noted before the erasing, because a part still on its way must get past the check below. It
    // has no object to remove, but its state may need the reset.
    const bool wasExpected = _expectedParts.contains(id);
    _expectedParts.Erase(id);
    PartState* part = _partStates.Find(id);
    if (!part || (!wasExpected && !_SpawnedParts.contains(id)))
        return;
    if (_SpawnedParts.contains(id)) {
        UnlistSpawned(part->_PartInfo());
        // During this event the object still exists and the id is still in _SpawnedParts, though
        // the system and subsystem have let go of it.
        OnPartDespawned(id);
        if (part->_PartObject)
            part->_PartObject->Destroy();
        part->_PartObject = nullptr;
        part->_SubPartsObjects.clear();
        part->UpdateShown();
        _SpawnedParts.Erase(id);
    }
    if (resetState)
        part->ResetPartState();
}

void AnatomyDataManager::DespawnParts(Ids ids, bool resetState) {
    for (const std::string& id : ids)
        DespawnPart(id, resetState);
    OnPartBundleDespawn();
}

void AnatomyDataManager::DeleteAndCacheSpawnedParts() {
    OnModelModeLeaving();
    // Taken before the despawning, which empties both lists it is made from.
    const Ids shown = ShownParts();
    DespawnParts(shown, false); // ends an isolation, whose parts aren't hidden then
    _CachedParts.clear();
    // With A, B and C shown and B hidden, A and C are kept for the return. The states weren't
    // reset, so they come back as they were.
    std::ranges::copy_if(shown, std::back_inserter(_CachedParts), [&](const std::string& id) {
        return !GetPartState(id)->_PartStateData()->_IsHidden;
    });
    OnModelModeCached();
}

void AnatomyDataManager::DeleteAndClearCachedSpawnedParts() {
    // Gathered up front, since the call below overwrites _CachedParts and leaves out hidden parts,
    // which need the reset as well. An id that occurs twice is just reset twice.
    Ids leaving = ShownParts();
    leaving.insert(leaving.end(), _CachedParts.begin(),
                   _CachedParts.end()); // those that wait in another mode
    DeleteAndCacheSpawnedParts();
    _CachedParts.clear();
    for (const std::string& id : leaving) // one that was moved or faded begins anew
        GetPartState(id)->ResetPartState();
}

void AnatomyDataManager::SelectModelMode(Action<> onComplete) {
    // The manager may be gone when the parts have come, so the handle is tested. The caller is
    // told in either case.
    RegionalManager::Instance()->SpawnCachedParts([self = Handle(this), onComplete] {
        if (self)
            self->OnModelModeSelected();
        onComplete();
    });
    OnModelModeReturning();
}

void AnatomyDataManager::CachePartsFromScene(const std::vector<PartStateData>& parts) {
    _CachedParts.clear();
    std::set<std::string_view> listed;
    for (const PartStateData& saved : parts) {
        // Also what ExpectLike relies on, as it uses the state without a check.
        if (!_partStates.contains(saved._Id)) {
            Log::Error("A scene has a part that the body lacks: " + saved._Id);
            continue;
        }
        // A part saved twice is cached once, but ExpectLike runs for both records, so the later
        // one decides its state. The views point into `parts`, which outlasts the set.
        if (listed.insert(saved._Id).second)
            _CachedParts.push_back(saved._Id);
        ExpectLike(saved);
    }
}

void AnatomyDataManager::ExpectLike(const PartStateData& saved) {
    PartState& part = *_partStates.Find(saved._Id);
    part.ShowBeside(std::nullopt);
    part.SetPartStateData(std::make_shared<PartStateData>(saved));
    // Must follow the new data, which it would otherwise not affect. A finite pose away from the
    // start is kept. One marked as at the start is kept only outside VR and if the record has a
    // pose.
    if (!HasFinitePose(saved) || (saved._isAtStartingPosition && (IsVR() || !saved.HasPose())))
        part.ResetPartTransform();
}

void AnatomyDataManager::SetSystemActive(const std::string& id, bool state) {
    if (SystemState* system = _systemStates.Find(id))
        system->_Object->SetActive(state);
}

Handle<Engine::Transform> AnatomyDataManager::GetParentTransformOfSpawnedPart(const std::string& partId) {
    const PartInfo* info = _partInfos.Find(partId);
    // The part itself needn't be spawned: another one of its subsystem is enough. Null if there is
    // none, or if the id is unknown.
    const Handle<SubSystemState>* subsystem = info ? _SpawnedSubSystems.Find(info->_SubSystemId) : nullptr;
    return subsystem ? &(*subsystem)->_Object->Transform() : nullptr;
}

void AnatomyDataManager::CopyTransformValuesFromPart(Engine::Transform& target, const std::string& partId) {
    const Handle<PartState> part = GetPartState(partId);
    if (!part)
        return;
    // Read from the state and not from an object, so it also works for a part that isn't spawned.
    // Unlike PlaceInScene it takes over the saved scale.
    target.SetLocalPosition(part->_PartStateData()->_LocalPositon);
    target.SetLocalEuler(part->_PartStateData()->_LocalRotation);
    target.SetLocalScale(part->_PartStateData()->_LocalScale);
}

} // namespace Brantor::Anatomy
