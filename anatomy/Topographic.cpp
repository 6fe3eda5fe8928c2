/*
 * Switches subsystems of the body on and off, sets the topographic lines, and on reset brings back
 * the parts that were noted before. The listeners change things here first and then share the
 * change with the room, and FollowRoom binds the room's actions to them. Parts come through
 * RegionalManager and go through AnatomyDataManager, but while another model is shown
 * SystemsManager only keeps the change for the body. A reset restores nothing unless
 * CacheSpawnedParts or KeepNext has filled _kept.
 */
#include "anatomy/Topographic.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy/CoverUntilDone.h"
#include "anatomy/FeatureMappingManager.h"
#include "anatomy/RegionalManager.h"
#include "anatomy/SystemsManager.h"
#include "core/Platform.h"
#include "engine/Runtime.h"
#include "multiuser/bus/RoomActions.h"

#include <algorithm>

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

// The character at index 3 is '0', 'M' or 'F'. For a male model "S1203" stands for itself and for
// "S12M3".
constexpr std::size_t SexInId = 3, IdLength = 5;

// Works on its own copy. The index isn't checked here, so the id must have more than three
// characters.
std::string OfSex(std::string subsystem, char sex) {
    subsystem[SexInId] = sex;
    return subsystem;
}

// Null for an unknown id, which is how callers skip a sex that a subsystem doesn't have.
const SubSystemInfo* Find(const std::string& subsystem) {
    return AnatomyDataManager::Instance()->_subSystemInfos.Find(subsystem);
}

/// It may be hidden with its system, or as one of the other sex.
void SwitchOn(const std::string& subsystem) {
    // Both lookups are used unchecked, so the subsystem must be a known one.
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    data->_subSystemStates.Find(subsystem)->SetSubSystemActive(true);
    data->SetSystemActive(Find(subsystem)->_ParentSystemId, true);
}

} // namespace

Handle<Topographic> Topographic::Instance() { return Runtime::Current().Single<Topographic>(); }

Routine Topographic::Begin() {
    FollowRoom();
    AnatomyModule::Instance()->OnFunctionSwitched.Add(*this, [this](const std::string& function, bool isOn) {
        // ShowLines rather than the listener, so that leaving the function shares nothing from
        // here.
        if (function == "Topographic" && !isOn)
            ShowLines(false);
    });
    co_await NextFrame();
}

Routine Topographic::End() {
    Runtime::Current().Drop<Topographic>(); // with what it has bound
    co_await NextFrame();
}

void Topographic::FollowRoom() {
    FollowAction(*this, RoomActions::TopographicSubsystem,
                 [this](const std::string& id, const std::string& panelid, bool value) {
                     TopographicListener(id, panelid, value);
                 });
    FollowAction(*this, RoomActions::TopographicReset, [this] { ResetTopographic(); });
    FollowAction(*this, RoomActions::TopographicLines,
                 [this](bool value) { TopographicLinesListener(value); });
}

// Whatever sex the given id carries, the result has at most two ids, '0' first and then the
// model's own sex. It is empty if neither is known.
Topographic::Ids Topographic::PresentSubsystems(const std::string& id) {
    const bool isMale = SystemsManager::Instance()->SystemGender() == Gender::MALE;
    Ids subsystems = {OfSex(id, '0'), OfSex(id, isMale ? 'M' : 'F')};
    std::erase_if(subsystems, [](const std::string& subsystem) { return !Find(subsystem); });
    return subsystems;
}

// One shown part is enough, and a subsystem without parts counts as not shown. The id must be
// known.
bool Topographic::IsShown(const std::string& subsystem) {
    return std::ranges::any_of(Find(subsystem)->_PartListIds, [](const std::string& id) {
        return AnatomyDataManager::Instance()->IsShown(id);
    });
}

void Topographic::TopographicListener(const std::string& id, const std::string& panelid, bool value) {
    // OfSex writes at a fixed index, so ids of another length are dropped here, before anything is
    // changed or shared.
    if (id.size() != IdLength)
        return;
    if (AnatomyModule::Instance()->ShowsAnotherModel()) { // somebody else was quicker to show that
        SwitchForBody(id, value);
    } else if (value) {
        for (const std::string& subsystem : PresentSubsystems(id))
            ActivateSubsystem(subsystem);
    } else {
        // All three, not just those of the present sex, so that parts of the other one go as well.
        for (const char sex : {'0', 'M', 'F'})
            SetSubSystemInactive(OfSex(id, sex));
    }
    OnSubsystemsSwitched();
    ShareAction(RoomActions::TopographicSubsystem, id, panelid, value);
}

// Nothing is spawned here. The parts of every sex leave, and when switching on those of the
// present model also come, so a part can be in both lists. When switching off, the second list
// stays empty.
void Topographic::SwitchForBody(const std::string& id, bool value) {
    Ids leaving, coming;
    const auto add = [](Ids& ids, const std::string& subsystem) {
        if (const SubSystemInfo* info = Find(subsystem))
            ids.insert(ids.end(), info->_PartListIds.begin(), info->_PartListIds.end());
    };
    for (const char sex : {'0', 'M', 'F'})
        add(leaving, OfSex(id, sex));
    for (const std::string& subsystem : value ? PresentSubsystems(id) : Ids()) {
        add(coming, subsystem);
        SwitchOn(subsystem);
    }
    SystemsManager::Instance()->KeepForBody(id, leaving, coming);
}

void Topographic::ActivateSubsystem(const std::string& subsystemid) {
    const SubSystemInfo& info = *Find(subsystemid);
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    for (const std::string& id : info._PartListIds) {
        if (const Handle<PartState> part = data->GetPartState(id))
            part->ShowWhole(); // the user may have hidden it
    }
    // Counted before the spawning starts, so that each finish finds itself included. With two
    // subsystems on their way the count is 2: the first to finish makes it 1 and uncovers nothing,
    // the second makes it 0 and uncovers.
    ++_arriving;
    const auto finish = [self = Handle(this), uncover = CoverUntilDone()] {
        if (self && --self->_arriving == 0) // else the module is closing
            uncover();
    };
    RegionalManager::Instance()->SpawnRegional(RegionalManager::RegionalMode::MergeOnSystems,
                                               info._PartListIds, finish);
    SwitchOn(subsystemid);
    SystemsManager::Instance()->GetHighestIndexofMusclesLevel(info._PartListIds);
}

// Unknown ids are ignored, since the listener tries every sex without asking which exist.
void Topographic::SetSubSystemInactive(const std::string& subsystemid) {
    const SubSystemInfo* info = Find(subsystemid);
    if (!info)
        return;
    const Handle<FeatureMappingManager> maps = FeatureMappingManager::Instance();
    for (const std::string& id : info->_PartListIds) {
        if (maps->featureMapObjects().contains(id))
            maps->DeleteFeatureMap(id);
    }
    AnatomyDataManager::Instance()->DespawnParts(info->_PartListIds, false); // also those on their way
}

void Topographic::CacheSpawnedParts() {
    // Reads and clears the flag in one step, so what KeepNext stored survives just one call. The
    // call after that replaces it.
    if (std::exchange(_isNextKept, false))
        return;
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    Kept& kept = _kept.emplace();
    kept.parts = Platform::Current()._IsVR() ? data->_CachedParts : data->ShownParts();
    // The hidden ones stay in parts too, because BringBack restores them all and then hides these
    // again.
    std::ranges::copy_if(kept.parts, std::back_inserter(kept.hidden), [&](const std::string& id) {
        return data->GetPartState(id)->_PartStateData()->_IsHidden;
    });
    kept.muscleLevel = SystemsManager::Instance()->MuscleLevel();
}

void Topographic::KeepNext(Kept kept) {
    _kept = std::move(kept);
    // With the function already on, the flag stays clear and the next caching overwrites what was
    // given here.
    _isNextKept = AnatomyModule::Instance()->Function() != "Topographic";
}

// Shared even if nothing was kept here. What was kept is not cleared, so a later reset can use it
// again.
void Topographic::ResetTopographic() {
    if (_kept)
        BringBack();
    ShareAction(RoomActions::TopographicReset);
}

void Topographic::BringBack() {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    // Nothing was there before, so whatever is shown now goes and the muscle level stays as it is.
    if (_kept->parts.empty())
        return data->DespawnParts(data->ShownParts(), true);
    SystemsManager::Instance()->SetMuscleLevel(_kept->muscleLevel);
    for (const std::string& id : _kept->parts)
        data->GetPartState(id)->Reinitialize();
    // After the loop above, since these are among the same parts and must end up hidden.
    for (const std::string& id : _kept->hidden)
        data->GetPartState(id)->HidePart();
    RegionalManager::Instance()->SpawnRegional(RegionalManager::RegionalMode::NewOnSysystems, _kept->parts,
                                               CoverUntilDone());
}

void Topographic::TopographicLinesListener(bool value) {
    ShowLines(value);
    ShareAction(RoomActions::TopographicLines, value);
}

// Raises the event even when the value is the same as before.
void Topographic::ShowLines(bool areShown) {
    _linesIsOn = areShown;
    OnLinesSwitched();
}

} // namespace Brantor::Anatomy
