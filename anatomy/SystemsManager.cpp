#include "anatomy/SystemsManager.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy/CoverUntilDone.h"
#include "anatomy/RegionalManager.h"
#include "anatomy/SearchManager.h"
#include "core/ModuleSwitch.h"
#include "core/content/RemoteContentLoader.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "engine/Text.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/picking/MeshCollider.h"
#include "multiuser/bus/RoomActions.h"
#include "ui/themes/ThemeManager.h"

#include <algorithm>
#include <charconv>
#include <functional>
#include <iterator>
#include <set>

using namespace Engine;
using namespace Brantor::Anatomy;
using namespace Brantor;
using Brantor::AppModule;
using Brantor::Scheduling::Coroutines::CoroutineInvoker;

namespace {

constexpr const char *Muscles = "S03", *Skin = "S15";

bool IsUltrasound() { return ModuleSwitch::Current()._AppModule == AppModule::Ultrasound; }

/// A part's id a line; what follows a "_" is a comment.
std::vector<std::string> ReadLayer(const std::string& text) {
    std::vector<std::string> ids;
    for (const std::string_view line : Lines(text))
        ids.emplace_back(SplitOnce(line, '_').first);
    return ids;
}

bool IsBodyShown() {
    const Handle<AnatomyModule> module = AnatomyModule::Instance();
    return !module || module->ModelMode() == ModelModes::Model;
}

} // namespace

Handle<SystemsManager> SystemsManager::Instance() { return Runtime::Current().Single<SystemsManager>(); }

Routine SystemsManager::Begin() {
    for (int layer = 0; layer < Layers; ++layer)
        co_await RemoteContentLoader::LoadAsset<std::string>(
            "Assets/Musclegroups/Muscle" + std::to_string(layer + 1) + ".txt",
            [this, layer](const std::string& text) { _filter[std::size_t(layer)] = ReadLayer(text); });
    co_await RemoteContentLoader::LoadAsset<Material>(
        "Assets/3DVitraneAssets/SkinOutline.mat",
        [this](const Material& material) { _skinmaterial = std::make_shared<const Material>(material); });
    if (!IsUltrasound())
        CreateOutlineHolders();
    ThemeManager::Instance()->AddThemeAction(
        *this, [this](const UITheme& theme) { ApplyThemeToOutlineMaterial(theme); });
    _MuscleLevel = IsUltrasound() ? Layers - 1 : 0;

    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    data->OnModelModeSelected.Add(*this, [this] {
        ShowOutlines(_skinOutlineIsOn);
        ChangeMuscleLevelTo(std::exchange(_MuscleLevel, _levelOnBody)); // which others may have changed
        for (const auto& [id, parts] : std::exchange(_keptForBody, {})) {
            GetHighestIndexofMusclesLevel(parts);
            RegionalManager::Instance()->OnChosenShown(parts, RegionalManager::RegionalMode::MergeOnSystems,
                                                       false);
        }
    });
    data->OnModelModeCached.Add(*this, [this] { ShowOutlines(false); });
    const Handle<RegionalManager> regional = RegionalManager::Instance();
    regional->OnChangeGender.Add(*this, [this](Gender gender) { ChangeModelGender(gender); });
    // A slow change of sex may end after the next one.
    regional->OnSpawnRegionalFromTextAsset.Add(
        *this, [this](Gender) { CorrectSubSystemActiveState(_SystemGender); });
    regional->OnViewOpens.Add(*this, [this, regional](Gender) {
        if (!regional->IsMergeOn())
            ForgetParts();
    });
    data->OnModelModeLeaving.Add(*this, [this] {
        LeaveOutHidden();
        _levelOnBody = _MuscleLevel;
    });
    if (const Handle<AnatomyModule> module = AnatomyModule::Instance()) {
        module->OnModelReset.Add(*this, [this] { ForgetParts(); });
        FollowRoom();
    }
    co_await NextFrame();
}

void SystemsManager::ForgetParts() {
    _leftOut.clear();
    _keptForBody.clear();
}

Routine SystemsManager::End() {
    Runtime::Current().Drop<SystemsManager>(); // with what it has bound
    co_await NextFrame();
}

void SystemsManager::FollowRoom() {
    FollowAction(*this, RoomActions::System,
                 [this](const std::string& system, bool status, const std::optional<bool>& isLocked) {
                     SwitchSystem(system, status, isLocked.value_or(false)); // whatever this user has locked
                 });
    FollowAction(*this, RoomActions::Gender, [this](bool isMale) { GenderListener(isMale); });
    FollowAction(*this, RoomActions::Outline, [this](bool isShown) { OutlineListener(isShown); });
    // The muscles themselves come by their own.
    FollowAction(*this, RoomActions::MuscleLevel,
                 [this](const std::string&, std::int32_t level) { ChangeMuscleLevelTo(level); });
}

int SystemsManager::NumberOf(const std::string& system) {
    int number = 0;
    std::from_chars(system.data() + 1, system.data() + system.size(), number);
    return number;
}

void SystemsManager::SystemsListener(const std::string& system, bool status) {
    SwitchSystem(system, status, _SystemLock);
}

void SystemsManager::SwitchSystem(const std::string& system, bool status, bool isLocked) {
    const SystemInfo* info = AnatomyDataManager::Instance()->_systemInfos.Find(system);
    if (!info)
        return;
    if (isLocked) {
        SwitchHolder(system, status);
    } else {
        if (status)
            OnSystemChosen(system);
        BringOrRemove(*info, status, CoverUntilDone());
    }
    ShareAction(RoomActions::System.WithSubKey(NumberOf(system)), system, status,
                isLocked ? std::optional(true) : std::nullopt);
}

void SystemsManager::GenderListener(bool genderstate) {
    const Gender gender = genderstate ? Gender::MALE : Gender::FEMALE;
    OnGenderChosen(gender);
    ChangeModelGender(gender);
    ShareAction(RoomActions::Gender, genderstate);
}

void SystemsManager::OutlineListener(bool status) {
    SetSubSystemsOutlineActive(status);
    OnOutlineSwitched();
    ShareAction(RoomActions::Outline, status);
}

void SystemsManager::ChangeMuscleLevel(bool isMore) {
    isMore ? AddMuscleLevel() : RemoveMuscleLevel();
    if (!IsShown(Muscles))
        SystemsListener(Muscles, true);
    ShareAction(RoomActions::MuscleLevel, isMore ? "+" : "-", _MuscleLevel);
}

void SystemsManager::EnableSystem(bool status, const std::string& system, Action<> onComplete) {
    const SystemInfo* info = AnatomyDataManager::Instance()->_systemInfos.Find(system);
    if (!info)
        return onComplete();
    if (!_SystemLock)
        return BringOrRemove(*info, status, std::move(onComplete));
    SwitchHolder(system, status);
    onComplete();
}

void SystemsManager::SwitchHolder(const std::string& system, bool status) {
    AnatomyDataManager::Instance()->SetSystemActive(system, status);
    OnSystemSwitched();
}

void SystemsManager::BringOrRemove(const SystemInfo& system, bool status, Action<> onComplete) {
    for (const std::string& id : system._PartListIds)
        _leftOut.erase(id);
    const Handle<AnatomyModule> module = AnatomyModule::Instance();
    if (module &&
        module->ShowsAnotherModel()) { // somebody else was quicker to show a microscopic model or the like
        SwitchForBody(system, status);
        OnSystemSwitched();
        return onComplete();
    }
    if (status)
        return ShowSystem(system, std::move(onComplete));
    HideSystem(system);
    OnSystemSwitched();
    onComplete();
}

void SystemsManager::SwitchForBody(const SystemInfo& system, bool status) {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    Ids leaving = system._PartListIds, coming;
    std::erase_if(leaving, [&](const std::string& id) { // discs belong to skeleton and joints
        return data->_partInfos.Find(id)->_SystemId != system._Id;
    });
    if (status) {
        std::ranges::copy_if(system._PartListIds, std::back_inserter(coming), [&](const std::string& id) {
            return system._Id != Muscles || LayerOf(id) <= _MuscleLevel;
        });
        data->SetSystemActive(system._Id, true);
    }
    KeepForBody(system._Id, leaving, coming);
}

void SystemsManager::KeepForBody(const std::string& id, const Ids& leaving, const Ids& coming) {
    Ids& parts = AnatomyDataManager::Instance()->_CachedParts;
    const auto isAmong = [](const Ids& ids) {
        return [&ids](const std::string& part) { return std::ranges::count(ids, part) > 0; };
    };
    std::erase_if(parts, isAmong(leaving));
    std::ranges::copy_if(coming, std::back_inserter(parts), std::not_fn(isAmong(parts)));
    RegionalManager::Instance()->Uncover(coming);
    _keptForBody.erase(id);
    if (!coming.empty())
        _keptForBody[id] = coming;
}

void SystemsManager::HideSystem(const SystemInfo& system) {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    FeatureMapsOnDisableSystem(system._Id);
    if (data->_SpawnedSystems.contains(system._Id))
        OnSystemGoes(system._Id);
    // Discs belong to skeleton and joints, and stay as long as one of them is whole.
    std::set<std::string> staying;
    for (const auto& [id, other] : data->_systemInfos) {
        if (id != system._Id && IsWhole(id))
            staying.insert(other._PartListIds.begin(), other._PartListIds.end());
    }
    std::vector<std::string> leaving = system._PartListIds;
    std::erase_if(leaving, [&](const std::string& id) { return staying.contains(id); });
    data->DespawnParts(leaving, false); // also those that are on their way
}

void SystemsManager::ShowSystem(const SystemInfo& system, Action<> onComplete) {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    if (system._Id == Muscles)
        FollowSeenMuscles();                                   // which stay, as the others come
    RegionalManager::Instance()->Uncover(system._PartListIds); // it may be there, hidden under the lock
    const auto finish = [self = Handle(this), id = system._Id] {
        if (self) // the module may be closing
            self->FinishShowing(id);
    };
    RegionalManager::Instance()->SpawnRegional(
        RegionalManager::RegionalMode::MergeOnSystems, system._PartListIds,
        [finish, onComplete] {
            finish();
            onComplete();
        },
        {}, {}, finish);
    data->SetSystemActive(system._Id, true);
    CorrectSubSystemActiveState(_SystemGender);
    if (system._Id == Muscles)
        HideUpperLayers();
}

void SystemsManager::FinishShowing(const std::string& systemId) {
    if (!AnatomyDataManager::Instance()->_SpawnedSystems.contains(systemId))
        return; // switched off meanwhile
    FeatureMapsOnEnableSystem(systemId);
    OnSystemShown(systemId);
}

bool SystemsManager::IsShown(const std::string& system) const {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    const SystemInfo* info = data->_systemInfos.Find(system);
    return info && data->_systemStates.Find(system)->_Object->IsSwitchedOn() &&
           std::ranges::any_of(info->_PartListIds, [&](const std::string& id) { // some are of others, too
               return data->IsShown(id) && data->_partInfos.Find(id)->_SystemId == system;
           });
}

bool SystemsManager::IsWhole(const std::string& system) const {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    const SystemInfo* info = data->_systemInfos.Find(system);
    return info && std::ranges::all_of(info->_PartListIds, [&](const std::string& id) {
               return !IsOfModel(id) || data->IsShown(id) || _leftOut.contains(id);
           });
}

bool SystemsManager::IsOfModel(const std::string& partId) const {
    const PartInfo* part = AnatomyDataManager::Instance()->_partInfos.Find(partId);
    return part && (part->_Gender == Gender::SHARED || part->_Gender == _SystemGender);
}

void SystemsManager::LeaveOutHidden() {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    std::set<std::string> leftOut;
    for (const auto& [id, info] : data->_systemInfos) {
        if (!IsShown(id) || !IsWhole(id))
            continue;
        std::ranges::copy_if(
            info._PartListIds, std::inserter(leftOut, leftOut.end()), [&](const std::string& part) {
                return !data->IsShown(part) || data->GetPartState(part)->_PartStateData()->_IsHidden;
            });
    }
    _leftOut = std::move(leftOut);
}

void SystemsManager::LeaveOutAllBut(const Ids& parts) {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    const std::set<std::string> saved(parts.begin(), parts.end());
    std::map<std::string, int> lists; // what lies between the bones stands in several
    for (const auto& [id, info] : data->_systemInfos) {
        for (const std::string& part : info._PartListIds)
            ++lists[part];
    }
    _leftOut.clear();
    for (const auto& [id, info] : data->_systemInfos) {
        std::ptrdiff_t usual = 0, seen = 0;
        for (const std::string& part : info._PartListIds) {
            const bool isAbove = id == Muscles && LayerOf(part) > _MuscleLevel;
            if (lists[part] > 1 || isAbove || !IsOfModel(part))
                continue;
            ++usual;
            seen += saved.contains(part);
        }
        if (usual > 0 && seen * 10 >= usual * 9) // else it may be a view of some of its parts
            std::ranges::set_difference(std::set(info._PartListIds.begin(), info._PartListIds.end()), saved,
                                        std::inserter(_leftOut, _leftOut.end()));
    }
}

void SystemsManager::Continue(int muscleLevel, const Ids& leftOut) {
    _leftOut = {leftOut.begin(), leftOut.end()};
    _MuscleLevel = _levelOnBody = std::clamp(muscleLevel, 0, Layers - 1);
    OnMuscleLevelChanged(_MuscleLevel);
}

bool SystemsManager::NeedsOppositeGender(const SubSystemInfo& leaving) const {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    const auto isShown = [&](const std::string& id) { return data->IsShown(id); };
    const SubSystemInfo* opposite = data->_subSystemInfos.Find(leaving._OppositeGenderId);
    // What has no counterpart waits for its own sex: nothing else would bring it back.
    return opposite && std::ranges::any_of(leaving._PartListIds, isShown) &&
           !(std::ranges::all_of(leaving._PartListIds, isShown) &&
             std::ranges::all_of(opposite->_PartListIds, isShown));
}

void SystemsManager::ChangeModelGender(Gender gender, Action<> oncomplete) {
    _SystemGender = gender;
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    RegionalManager::SubSystems respawned;
    for (const auto& [id, info] : data->_subSystemInfos) {
        if (info._Gender != Gender::SHARED && info._Gender != gender && NeedsOppositeGender(info))
            respawned.push_back(*data->_subSystemStates.Find(id));
    }
    TakeGender(gender);
    RegionalManager::Instance()->SpawnWholeOppositeGender(respawned, gender, std::move(oncomplete));
}

void SystemsManager::TakeGender(Gender gender) {
    _SystemGender = gender;
    CorrectSubSystemActiveState(gender);
    RegionalManager::Instance()->SetRegionalGenderMode(gender);
    if (_maleSkinOutLine && _femaleSkinOutLine) {
        _maleSkinOutLine->SetActive(gender == Gender::MALE);
        _femaleSkinOutLine->SetActive(gender == Gender::FEMALE);
    }
    SearchManager::Instance()->RefreshSearch();
    ChangeGenderNotifyUI(gender);
}

void SystemsManager::CorrectSubSystemActiveState(Gender gender) {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    for (auto& [id, state] : data->_subSystemStates) { // also of what comes later
        const Gender own = data->_subSystemInfos.Find(id)->_Gender;
        if (own != Gender::SHARED)
            state.SetSubSystemActive(own == gender);
    }
}

int SystemsManager::LayerOf(const std::string& partId) const {
    for (int layer = Layers - 1; layer >= 0; --layer) {
        if (std::ranges::find(_filter[std::size_t(layer)], partId) != _filter[std::size_t(layer)].end())
            return layer;
    }
    return -1;
}

void SystemsManager::ShowLayer(int layer, bool isShown) {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    for (const std::string& id : _filter[std::size_t(layer)]) {
        if (!data->IsShown(id) || LayerOf(id) != layer)
            continue;
        const Handle<PartState> part = data->GetPartState(id);
        isShown ? part->Reinitialize() : part->HidePart();
        if (!isShown)
            OnLayerPartHidden(id);
    }
}

void SystemsManager::HideUpperLayers() {
    for (int layer = Layers - 1; layer > _MuscleLevel; --layer)
        ShowLayer(layer, false);
}

void SystemsManager::SetMuscleLevel(int muscleLevel) {
    _MuscleLevel = std::clamp(muscleLevel, 0, Layers - 1);
    HideUpperLayers();
    OnMuscleLevelChanged(_MuscleLevel);
}

void SystemsManager::AddMuscleLevel() {
    if (_MuscleLevel < Layers - 1) {
        ShowLayer(++_MuscleLevel, true);
        FetchMissing();
    }
    OnMuscleLevelChanged(_MuscleLevel);
}

SystemsManager::Ids SystemsManager::MusclesOf(int layer) const {
    Ids muscles;
    std::ranges::copy_if(_filter[std::size_t(layer)], std::back_inserter(muscles),
                         [&](const std::string& id) { return IsOfModel(id) && LayerOf(id) == layer; });
    return muscles;
}

bool SystemsManager::IsMostThere(int level) const {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    std::ptrdiff_t all = 0, there = 0;
    for (int layer = 0; layer <= level; ++layer) {
        const Ids muscles = MusclesOf(layer);
        all += std::ssize(muscles);
        there += std::ranges::count_if(muscles, [&](const std::string& id) { return data->IsShown(id); });
    }
    return there * 2 > all;
}

void SystemsManager::FetchMissing() {
    if (!IsMostThere(_MuscleLevel - 1))
        return; // a few muscles are looked at, not the system
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    Ids missing;
    for (int layer = 0; layer <= _MuscleLevel; ++layer) {
        std::ranges::copy_if(MusclesOf(layer), std::back_inserter(missing), [&](const std::string& id) {
            return !data->IsShown(id) && (layer == _MuscleLevel || !_leftOut.contains(id));
        });
    }
    if (missing.empty())
        return;
    for (const std::string& id : missing)
        data->GetPartState(id)->Reinitialize();
    RegionalManager::Instance()->SpawnRegional(RegionalManager::RegionalMode::MergeOnSystems, missing);
    CorrectSubSystemActiveState(_SystemGender);
}

void SystemsManager::ChangeMuscleLevelTo(int level) {
    const int wanted = std::clamp(level, 0, Layers - 1);
    while (_MuscleLevel < wanted)
        AddMuscleLevel();
    while (_MuscleLevel > wanted)
        RemoveMuscleLevel();
}

void SystemsManager::RemoveMuscleLevel() {
    if (_MuscleLevel > 0)
        ShowLayer(_MuscleLevel--, false);
    OnMuscleLevelChanged(_MuscleLevel);
}

void SystemsManager::GetHighestIndexofMusclesLevel(const Ids& ids) {
    const auto isMuscle = [](const std::string& id) { return id.starts_with("N03"); };
    if (std::ranges::none_of(ids, isMuscle))
        return;
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    for (const std::string& id : ids) {
        if (isMuscle(id) && data->IsShown(id))
            data->GetPartState(id)->Reinitialize();
    }
    FollowSeenMuscles();
}

void SystemsManager::FollowSeenMuscles() {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    std::array<std::ptrdiff_t, Layers> seen{}; // others may be shown beside them
    int highest = -1;
    for (const std::string& id : data->ShownParts()) {
        const int layer = LayerOf(id);
        if (layer < 0 || data->GetPartState(id)->_PartStateData()->_IsHidden)
            continue;
        ++seen[std::size_t(layer)];
        highest = std::max(highest, layer);
    }
    const auto isNextSeen = [&] {
        return seen[std::size_t(_MuscleLevel + 1)] * 2 >= std::ssize(MusclesOf(_MuscleLevel + 1));
    };
    if (highest >= 0 && !IsMostThere(_MuscleLevel))
        _MuscleLevel = highest;
    while (_MuscleLevel < highest && isNextSeen()) // single muscles beside the system don't make a layer
        ++_MuscleLevel;
    OnMuscleLevelChanged(_MuscleLevel);
}

void SystemsManager::UncoverHidden() {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    Ids hidden = data->ShownParts();
    std::erase_if(hidden, [&](const std::string& id) {
        const Handle<PartState> part = data->GetPartState(id);
        const Object object = part->ShownObject();
        const bool isHidden = part->_PartStateData()->_IsHidden || (object && !object->IsSwitchedOn());
        return !isHidden || LayerOf(id) > _MuscleLevel;
    });
    RegionalManager::Instance()->Uncover(hidden);
}

void SystemsManager::CreateOutlineHolders() {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    const SystemInfo* skin = data->_systemInfos.Find(Skin);
    if (!skin || !data->_ModelHolder())
        return;
    Scene& scene = Runtime::Current().Scene();
    const auto create = [&](const std::string& name, Transform& parent, const Vector3& position,
                            const Vector3& degrees) {
        SceneObject& holder = scene.Create(name, &parent);
        holder.Transform().SetLocalPosition(position);
        holder.Transform().SetLocalEuler(degrees);
        holder.SetActive(false);
        return Object(holder);
    };
    const Vector3 offset = AnatomyModule::_ModelOffset;
    _maleSkinOutLine = create("MaleOutLine", *data->_ModelHolder(), offset, Vector3(0));
    _femaleSkinOutLine = create("FemaleOutLine", *data->_ModelHolder(), offset, Vector3(0));
    for (const std::string& id : skin->_SubsystemListIds) {
        const SubSystemInfo* info = data->_subSystemInfos.Find(id);
        if (!info)
            continue;
        const Object& sex = info->_Gender == Gender::MALE ? _maleSkinOutLine : _femaleSkinOutLine;
        subsystemSkinOutLines[id] = create(id, sex->Transform(), info->_LocalPosition, info->_LocalRotation);
    }
    CoroutineInvoker::Instance()->EnlistSequenceFeature(SpawnSkinOutline());
}

Routine SystemsManager::SpawnSkinOutline() {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    const SystemInfo* skin = data ? data->_systemInfos.Find(Skin) : nullptr;
    if (!skin) // the module was left before it had begun
        co_return;
    std::map<std::string, PartInfo> parts; // the registry may go before they come
    for (const std::string& id : skin->_PartListIds) {
        if (const PartInfo* info = data->_partInfos.Find(id))
            parts.emplace(id, *info);
    }
    const auto place = [self = Handle(this)](SceneObject& object, const PartInfo& info, int) {
        const Object holder = self ? self->subsystemSkinOutLines[info._SubSystemId] : nullptr;
        if (!holder)
            return object.Destroy();
        object.Transform().SetParent(&holder->Transform());
        object.Transform().SetLocalPosition(info._LocalPosition);
        object.Transform().SetLocalEuler(info._LocalRotation);
        object.Get<MeshCollider>()->Destroy(); // one reaches through it
        if (self->_skinmaterial)
            object.Get<MeshRenderer>()->SetMaterial(self->_skinmaterial);
    };
    co_await RemoteContentLoader::InstatiateListOfObjectsFromDictinary(
        skin->_PartListIds, std::move(parts),
        [](const auto& infos, const std::string& id) { return infos.at(id)._Address; }, place, {},
        ShowProgress);
}

void SystemsManager::ApplyThemeToOutlineMaterial(const UITheme& theme) {
    if (!_skinmaterial)
        return;
    Material painted = *_skinmaterial;
    painted.Set("_OutlineColor", theme._SkinOutLineColor);
    painted.Set("_EdgeLightColor", theme._SkinOutLineColorEdge);
    _skinmaterial = std::make_shared<const Material>(std::move(painted));
    for (const auto& [id, holder] : subsystemSkinOutLines) {
        for (const Handle<MeshRenderer>& skin :
             holder ? holder->FindAllInChildren<MeshRenderer>(Inactive::Include)
                    : std::vector<Handle<MeshRenderer>>())
            skin->SetMaterial(_skinmaterial);
    }
}

void SystemsManager::ShowOutlines(bool areShown) {
    for (const auto& [id, holder] : subsystemSkinOutLines) {
        if (holder)
            holder->SetActive(areShown && IsBodyShown());
    }
}

void SystemsManager::SetSubSystemsOutlineActive(bool status) {
    ShowOutlines(status);
    _skinOutlineIsOn = status;
}
