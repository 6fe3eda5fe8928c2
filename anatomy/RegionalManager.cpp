/*
 * Works out which parts have to come and go, fetches the missing ones and announces the result
 * through events. Regional views, cached parts and changes of sex all end in SpawnParts, which
 * registers what is expected, despawns the rest and starts Spawn. Spawn runs Fetch beside itself,
 * so that it can complete while parts are still outstanding. Both share one Spawning record, and
 * AnatomyDataManager's list of expected parts decides whether an arriving object is still wanted.
 * Begin has to load the views and favourites before these can be used.
 */
#include "anatomy/RegionalManager.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy/CoverUntilDone.h"
#include "anatomy/FadeController.h"
#include "anatomy/ListedIds.h"
#include "core/ModuleSwitch.h"
#include "core/Platform.h"
#include "core/content/RemoteContentLoader.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "engine/Log.h"
#include "multiuser/bus/Arriving.h"
#include "multiuser/bus/RoomActions.h"
#include "ui/services/NotSaved.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

using namespace Engine;
using namespace Brantor::Anatomy;
using Brantor::Scheduling::Coroutines::CoroutineInvoker;

namespace {

/// "0101" lies in the list of "S01".
std::string CategoryOf(const std::string& view) { return "S" + view.substr(0, 2); }

/// The room remembers the last of each key: one view that replaced all others, and those added since.
int NextKey(bool isMerged) {
    int& counter = NetworkManager::State().RegionalMergeCounter;
    // A replacing view takes key 0 and the merged ones after it 1, 2 and so on, modulo
    // KeysPerReceiver.
    counter = isMerged ? (counter + 1) % AllStateactions::KeysPerReceiver : 0;
    return counter;
}

RemoteAssets& Content() { return Runtime::Current().RemoteAssets(); }

/// What both sexes have in their own way may be in a view twice. The model has its own, and the other one
/// comes when its sex is changed.
void LeaveOutCounterparts(RegionalView& view, Gender sex, AnatomyDataManager& data) {
    // Two passes are needed because a counterpart may stand before its partner in the list. With a
    // male model, a view of male A and its female counterpart B loses B; a view of B alone keeps
    // it.
    std::unordered_set<std::string> others;
    for (const RegionalView::Part& part : view.parts) {
        const PartInfo* info = data._partInfos.Find(part.id);
        if (info && info->_Gender == sex)
            others.insert(info->_OppositeGenderId);
    }
    std::erase_if(view.parts, [&](const RegionalView::Part& part) { return others.contains(part.id); });
}

} // namespace

/// Parts that are on their way, and what follows.
struct RegionalManager::Spawning {
    Handle<AnatomyDataManager> data;
    // The order matters: the places given to onPart are indexes into this list.
    Ids ids;
    OnPart onPart;
    Action<const std::string&> conditionToFadeIn;
    Action<> finish, finishRest;
    // Also counts objects that were destroyed on arrival because nobody expected them any more.
    std::size_t come = 0;
    // Starts at the time of the request, so patience also runs when nothing comes at all.
    double lastCame = Runtime::Current().Time();
    bool isWaived = false; // for now, by the user

    /// The connection is broken, and what was here already has come.
    bool IsHeldUp() const {
        constexpr double Patience = 1; // seconds
        // If the last part came at 10.0 and the connection is interrupted, this turns true just
        // after 11.0; each further arrival begins the second anew.
        return isWaived || (Content().IsInterrupted() && Runtime::Current().Time() - lastCame > Patience);
    }
    /// Nobody wants any more of it.
    bool IsCalledOff() const {
        // The count keeps an empty or fully arrived list from passing as called off, since none of
        // its ids would be expected either.
        return data && come < ids.size() &&
               std::ranges::none_of(ids, [&](const std::string& id) { return data->IsExpected(id); });
    }
    /// Their places.
    std::vector<int> Missing() const {
        // Gives indexes instead of ids, so that a repeated request can still report the original
        // places. Empty once the data manager is gone.
        std::vector<int> places;
        for (std::size_t i = 0; data && i < ids.size(); ++i) {
            if (data->IsExpected(ids[i]))
                places.push_back(int(i));
        }
        return places;
    }
    void Take(SceneObject& object, const PartInfo& info, int place) {
        ++come;
        lastCame = Runtime::Current().Time();
        // The part may have been despawned, or the module closed, while its object was being
        // loaded.
        if (!data || !data->IsExpected(info._Id))
            return object.Destroy();
        data->SpawnPart(info._Id, object, conditionToFadeIn);
        onPart(object, info, place);
    }
};

Handle<RegionalManager> RegionalManager::Instance() { return Runtime::Current().Single<RegionalManager>(); }

Routine RegionalManager::Begin() {
    // Must finish first: the dictionary below is built from this list.
    co_await RemoteContentLoader::LoadAssetsByLabels<TextAsset>(
        {"xmlregional"}, [this](const auto& lists) { _regionalXmlFiles = lists.front(); });
    _favoriteRegionals.emplace("FavoriteRegionals");
    SetRegionalGenderMode = [this](Gender gender) { ChangeRegionalGenderMode(gender); };
    // The values are indexes, so the list must keep its order for as long as the dictionary is in
    // use.
    for (std::size_t i = 0; i < _regionalXmlFiles.size(); ++i)
        _regionalXmlFilesDictionary.emplace(_regionalXmlFiles[i].name, i);
    if (const Handle<AnatomyModule> module = AnatomyModule::Instance())
        FollowRoom(*module);
}

void RegionalManager::FollowRoom(const AnatomyModule& module) {
    FollowAction(module, RoomActions::Regional,
                 [this](const std::string& name, const std::string&, bool isMerged) {
                     RegionalsListener(name, isMerged);
                 });
    FollowAction(module, RoomActions::Merge, [this](bool status) { MergeListener(status); });
}

// The manager outlives the module, so what belongs to one session is put back to its defaults here
// for the next Begin.
Routine RegionalManager::End() {
    _regionalXmlFilesDictionary.clear();
    _regionalXmlFiles.clear();
    _seenBeforeSwitch.clear();
    SetRegionalGenderMode = {};
    _regionalMode = RegionalMode::NewOnSysystems;
    _regionalGender = Gender::MALE;
    co_await NextFrame();
}

void RegionalManager::SpawnRegional(RegionalMode regionalMode, const Ids& partIds, Action<> onComplete,
                                    OnPart onPartInstantiated, Action<const std::string&> conditionToFadeIn,
                                    Action<> onRest) {
    // Holds copies of the ids and the callback, because it runs on a later frame than this call.
    // SpawnMissing goes straight to SpawnParts and therefore doesn't raise OnChosenShown.
    const Action<> complete = [=, this] {
        onComplete();
        OnChosenShown(partIds, regionalMode, false);
    };
    SpawnParts(regionalMode, partIds, complete, std::move(onPartInstantiated), std::move(conditionToFadeIn),
               std::move(onRest));
}

void RegionalManager::SpawnParts(RegionalMode regionalMode, const Ids& partIds, Action<> onComplete,
                                 OnPart onPartInstantiated, Action<const std::string&> conditionToFadeIn,
                                 Action<> onRest) {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    std::unordered_set<std::string> asked(partIds.begin(), partIds.end());
    Ids unwanted, missing;
    // Has to run before the next loop, which empties `asked`.
    if (regionalMode == RegionalMode::NewOnSysystems) {
        for (const std::string& id : data->ShownParts()) {
            if (!asked.contains(id))
                unwanted.push_back(id);
        }
    }
    for (const std::string& id : partIds) {
        // Erasing succeeds once per id, which drops duplicates. If a, b, b and c are asked for, a
        // and d are shown and c is not in the registry, then d is unwanted and b alone is missing.
        if (asked.erase(id) && data->_partInfos.contains(id) && !data->_SpawnedParts.contains(id))
            missing.push_back(id);
    }
    // Raised before listeners hear of the despawning, so IsSpawning is already true for them.
    // Spawn lowers it again.
    ++_underWay;
    data->ExpectParts(missing); // first: whoever follows what goes sees what comes in its place
    data->DespawnParts(std::move(unwanted), true);
    Action<> finish = [=, this] {
        OnPartBundleSpawn();
        OnSameGender(regionalMode == RegionalMode::MergeOnSystems);
        OnFinishedSpawning(true);
        onComplete();
    };
    // For parts that came after completion. OnSameGender was raised by `finish` and isn't
    // repeated.
    Action<> finishRest = [=, this] {
        OnPartBundleSpawn();
        OnFinishedSpawning(true);
        onRest();
    };
    // Shared ownership, because Spawn, Fetch and the loader's callback all use the record and may
    // end at different times.
    CoroutineInvoker::Instance()->RunFeature(Spawn(std::make_shared<Spawning>(
        Spawning{data, std::move(missing), std::move(onPartInstantiated), std::move(conditionToFadeIn),
                 std::move(finish), std::move(finishRest)})));
}

// Completes once or in two steps. If five parts are asked for and the connection breaks after
// three, `finish` runs with three, the routine goes on waiting for Fetch, and `finishRest`
// follows. Called-off parts complete at once without the second step.
Routine RegionalManager::Spawn(std::shared_ptr<Spawning> spawning) {
    const Arriving parts;
    const std::uint64_t began = Runtime::Current().FrameCount();
    const Running coming = Runtime::Current().Scene().Routines().Start(Fetch(spawning));
    co_await Until([=] { return coming.HasEnded() || spawning->IsHeldUp() || spawning->IsCalledOff(); });
    // When nothing was missing, Fetch can end within the same frame. Callers rely on their
    // callback coming on a later one.
    if (Runtime::Current().FrameCount() == began)
        co_await NextFrame();
    // Stands before the return, so that the count also falls when the module has closed, and
    // before `finish`, so that its listeners see in IsSpawning only the other spawnings.
    --_underWay;
    if (!spawning->data)
        co_return;
    // Kept as it is now: the later steps must know whether completion was early, even when Fetch
    // has ended by then.
    const bool isCalledOff = spawning->IsCalledOff(), isWhole = coming.HasEnded() || isCalledOff;
    if (!isWhole)
        OnPartsDelayed(coming);
    spawning->finish();
    if (!isWhole)
        co_await coming;
    // Asked again, since the module may have closed during the wait above.
    if (!spawning->data)
        co_return;
    const bool isGivenUp = !isWhole && Brantor::ModuleSwitch::Current().IsLeaving();
    // With an empty registry no id gets into the list, so 0 of 0 would look complete; the second
    // test catches that.
    const bool lacks = spawning->come < spawning->ids.size() || spawning->data->_partInfos.Size() == 0;
    if (lacks && !isGivenUp && !isCalledOff)
        OnPartsMissing();
    if (!isWhole)
        spawning->finishRest();
}

Routine RegionalManager::Fetch(std::shared_ptr<Spawning> spawning) {
    std::unordered_map<std::string, PartInfo> infos; // the registry may go before they come
    // Find can be dereferenced because SpawnParts let only registered ids into the list.
    for (const std::string& id : spawning->ids)
        infos.emplace(id, *spawning->data->_partInfos.Find(id));
    std::vector<int> places = spawning->Missing();
    while (!places.empty()) {
        Ids ids;
        for (const int place : places)
            ids.push_back(spawning->ids[std::size_t(place)]);
        // Taken before the request, to tell afterwards whether the user waived something
        // meanwhile. If the number is the same, whatever is missing failed for another reason and
        // asking again would not help.
        const int waived = Content().Waived();
        co_await RemoteContentLoader::InstatiateListOfObjectsFromDictinary(
            std::move(ids), infos,
            [](const auto& parts, const std::string& id) { return parts.at(id)._Address; },
            [spawning, places](SceneObject& object, const PartInfo& info, int item) {
                // `item` counts within this round only. If places 1 and 4 were left over, item 1
                // of the new round is place 4. The lambda has its own copy of `places`, as the
                // variable is filled anew below.
                spawning->Take(object, info, places[std::size_t(item)]);
            },
            {}, ShowProgress);
        places = spawning->Missing();
        if (places.empty() || Content().Waived() == waived || Brantor::ModuleSwitch::Current().IsLeaving())
            co_return; // the others can't be had
        // Makes IsHeldUp true, so Spawn completes with what has come while this routine waits.
        spawning->isWaived = true;
        // Goes on when the waiver ends. If the data manager has gone instead, Missing returns
        // nothing and the loop ends.
        co_await Until([spawning] {
            return !Content().IsWaived() || !spawning->data || Brantor::ModuleSwitch::Current().IsLeaving();
        });
        if (Brantor::ModuleSwitch::Current().IsLeaving())
            co_return;
        places = spawning->Missing();
    }
}

void RegionalManager::SpawnCachedParts(Action<> onComplete) {
    SpawnRegional(RegionalMode::NewOnSysystems, AnatomyDataManager::Instance()->_CachedParts,
                  std::move(onComplete));
}

void RegionalManager::Uncover(const Ids& partIds) {
    for (const std::string& id : partIds) {
        // A part has its state before its object is spawned, so this also works for those still to
        // come; ids without a state are skipped.
        const Handle<PartState> part = AnatomyDataManager::Instance()->GetPartState(id);
        if (!part)
            continue;
        if (fadeController)
            fadeController->FadeInPart(id);
        part->SetFade(false);
        part->ShowWhole();
    }
    OnUncovered();
}

// Every subsystem given must exist and be registered, as the handles and the result of Find are
// used unchecked. Those without a counterpart just leave.
void RegionalManager::SpawnWholeOppositeGender(const SubSystems& subsystemids, Gender gender,
                                               Action<> oncomplete) {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    Ids leaving, coming;
    for (const Handle<SubSystemState>& subsystem : subsystemids) {
        const SubSystemInfo& info = *data->_subSystemInfos.Find(subsystem->_Id);
        const auto isMissing = [&](const std::string& id) { return !data->IsShown(id); };
        // Hidden parts count as present here; only parts that aren't there at all make a subsystem
        // incomplete.
        const bool isWhole = std::ranges::none_of(info._PartListIds, isMissing);
        Ids seen = info._PartListIds;
        // Has to be recorded before the parts are despawned below. What the user has hidden is
        // left out and so won't return on the way back.
        std::erase_if(seen, [&](const std::string& id) {
            return isMissing(id) || data->GetPartState(id)->_PartStateData()->_IsHidden;
        });
        _seenBeforeSwitch[info._Id] = std::move(seen);
        leaving.insert(leaving.end(), info._PartListIds.begin(), info._PartListIds.end());
        const SubSystemInfo* opposite = data->_subSystemInfos.Find(info._OppositeGenderId);
        if (!opposite)
            continue;
        const auto before = _seenBeforeSwitch.find(opposite->_Id);
        // Say a complete male subsystem with x hidden is switched: the whole female one comes.
        // Switching back brings the male parts without x. If a female part was removed in between,
        // the whole male list comes instead.
        const bool comesBack = isWhole && before != _seenBeforeSwitch.end();
        const Ids& parts = comesBack ? before->second : opposite->_PartListIds;
        coming.insert(coming.end(), parts.begin(), parts.end());
    }
    Ids missing = coming;
    std::erase_if(missing, [&](const std::string& id) { return data->IsShown(id); });
    // As in SpawnParts, expected before the others go, so that whoever follows the despawning
    // knows of the replacements.
    data->ExpectParts(missing);
    data->DespawnParts(std::move(leaving), true);
    // Merging, because the parts to be replaced are already gone and the other subsystems have to
    // stay.
    SpawnParts(RegionalMode::MergeOnSystems, coming, [this, gender, oncomplete] {
        OnGenderSpawned(gender);
        oncomplete();
        OnSpawnRegionalFromTextAsset(gender);
    });
}

RegionalManager::Ids RegionalManager::SeenBeforeSwitch() const {
    Ids seen;
    for (const auto& [subsystem, ids] : _seenBeforeSwitch)
        seen.insert(seen.end(), ids.begin(), ids.end());
    return seen;
}

// Sorts the flat list back under its subsystems, the keys that SpawnWholeOppositeGender looks up.
// Every id must be in the registry, since the result of Find is dereferenced.
void RegionalManager::ContinueSwitching(const Ids& seenBefore) {
    _seenBeforeSwitch.clear();
    for (const std::string& id : seenBefore)
        _seenBeforeSwitch[AnatomyDataManager::Instance()->_partInfos.Find(id)->_SubSystemId].push_back(id);
}

void RegionalManager::RegionalsListener(const std::string& xmlName, bool isMerged) {
    const auto found = _regionalXmlFilesDictionary.find(xmlName);
    if (found == _regionalXmlFilesDictionary.end())
        return;
    const Handle<AnatomyModule> module = AnatomyModule::Instance();
    if (module && module->ShowsAnotherModel()) // somebody else was quicker to show another model
        module->FunctionsListener("Regional", true);
    // It goes by what the sender had chosen; somebody who joined later may not know of that.
    const bool ownMode = IsMergeOn();
    // Only for the next call. The view reads the mode at once and hands it on by value, so the
    // user's own mode can be restored although the parts arrive later.
    SetRegionalSpawnMode(isMerged);
    EnableRegional(_regionalXmlFiles[found->second], CoverUntilDone());
    SetRegionalSpawnMode(ownMode);
    ShareAction(RoomActions::Regional.WithSubKey(NextKey(isMerged)), xmlName, CategoryOf(xmlName), isMerged);
}

void RegionalManager::MergeListener(bool status) {
    SetRegionalSpawnMode(status);
    OnMergeSwitched();
    ShareAction(RoomActions::Merge, status);
}

void RegionalManager::EnableRegional(const TextAsset& textAsset, Action<> onComplete) {
    SpawnRegionalFromTextAsset(textAsset, std::move(onComplete));
}

void RegionalManager::SpawnNewRegionalById(const std::string& regionalId, Action<> onComplete) {
    const auto found = _regionalXmlFilesDictionary.find(regionalId);
    // Here the callback runs within this very call, not on a later frame.
    if (found == _regionalXmlFilesDictionary.end())
        return onComplete();
    _regionalMode = RegionalMode::NewOnSysystems;
    SpawnRegionalFromTextAsset(_regionalXmlFiles[found->second], std::move(onComplete));
}

void RegionalManager::SpawnRegionalFromTextAsset(TextAsset textAsset, Action<> onComplete) {
    Result<RegionalView> view = RegionalView::Read(textAsset.text);
    // Nothing in the scene has been touched yet, so an unreadable view leaves what is shown as it
    // was, and still completes.
    if (!view) {
        Log::Error("The view " + textAsset.name + " can't be shown: " + view.Why());
        OnPartsMissing();
        return onComplete();
    }
    _CurrentTextAssetName = textAsset.name;
    // A merged view doesn't move the model, which already stands as the view before it wanted.
    if (view->pose && !IsMergeOn())
        OnPose(*view->pose);
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    Gender gender = _regionalGender;
    // Before the loop, so that a dropped counterpart can't decide the sex of the view below.
    LeaveOutCounterparts(*view, gender, *data);
    Ids ids;
    for (const RegionalView::Part& part : view->parts) {
        const Handle<PartState> state = data->GetPartState(part.id);
        if (!state)
            continue;
        ids.push_back(part.id);
        // A replacing view brings back what the user has hidden; a merged one leaves it hidden.
        if (!IsMergeOn())
            state->Reinitialize();
        // The last part that isn't shared decides. A view of shared parts alone keeps the present
        // sex.
        if (state->_PartInfo()._Gender != Gender::SHARED)
            gender = state->_PartInfo()._Gender;
    }
    OnViewOpens(gender);
    _seenBeforeSwitch.clear();
    ResetRegionalforVR();
    // Completes on a later frame at the earliest, so the sex, fading and cuts set below are in
    // place before its callbacks run.
    SpawnParts(_regionalMode, ids, [this, ids, mode = _regionalMode, onComplete] {
        onComplete();
        OnPartBundleSpawn();
        OnChosenShown(ids, mode, true);
    });
    if (gender != _regionalGender)
        OnChangeGender(gender);
    UpdateFadeAndActiveSubsystems(*view, gender);
}

void RegionalManager::UpdateFadeAndActiveSubsystems(const RegionalView& view, Gender gender) {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    for (const RegionalView::Part& part : view.parts) {
        if (fadeController && part.isFaded)
            fadeController->FadeOutPart(part.id);
        else if (fadeController)
            fadeController->FadeInPart(part.id);
        if (const Handle<PartState> state = data->GetPartState(part.id)) {
            // The state remembers the cut even when the object is yet to come. A part that has
            // none in this view loses the one from an earlier view.
            state->ShowBeside(part.cut);
            data->SetSystemActive(state->_PartInfo()._SystemId, true); // under the lock all may be hidden
        }
    }
    OnSpawnRegionalFromTextAsset(gender);
}

void RegionalManager::SetRegionalSpawnMode(bool status) {
    _regionalMode = status ? RegionalMode::MergeOnSystems : RegionalMode::NewOnSysystems;
}

void RegionalManager::ResetRegional() {
    _regionalMode = RegionalMode::NewOnSysystems;
    // Listeners are called before the memory is cleared and can still read SeenBeforeSwitch.
    OnReset();
    _seenBeforeSwitch.clear();
}

void RegionalManager::SetRegionalFavoriteStatus(const std::string& id, bool status) {
    const Result<> saved =
        status ? _favoriteRegionals->AddElement(id) : _favoriteRegionals->RemoveElement(id);
    // A change that couldn't be stored is reported with its reason instead of being dropped
    // silently.
    if (!saved)
        NotSaved::Tell(saved.Why());
}

bool RegionalManager::IsRegionalFavorite(const std::string& id) const {
    return IsListed(_ReadFavorites(), id);
}

// The list is created in Begin once the views are loaded; before that there is nothing to
// dereference.
const RegionalManager::Ids& RegionalManager::_ReadFavorites() const { return _favoriteRegionals->_List(); }
