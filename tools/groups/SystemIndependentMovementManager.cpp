/*
 * Keeps the list of groups that body systems are sorted into, makes a handle for each system and
 * updates both once a frame. A handle that is let go asks here for the closest group, takes a free
 * slot in it and has its system queued to glide home. Membership is held twice, in the group's
 * slots and list and in the handle's _assignedGroup, so changes start at the handle, which calls
 * in here. A group other than the master goes with its last system, which is why bringing the
 * handles home also clears the extra groups. The master must be at the front of the list before
 * Begin.
 */
#include "tools/groups/SystemIndependentMovementManager.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "core/util/SmoothDamp.h"
#include "engine/Runtime.h"
#include "interaction/camera/ModelTransformInteractionControllerVR.h"
#include "multiuser/bus/NetworkManager.h"
#include "tools/GenericToolsManager.h"
#include "tools/SliceDissolveVR.h"
#include "tools/groups/SystemIndependentMovementGroupUI.h"

#include <algorithm>
#include <limits>

using namespace Engine;
using namespace Brantor::Anatomy;
using Brantor::Scheduling::Coroutines::CoroutineInvoker;
using Brantor::Tools::GenericToolsManager;
using Group = SystemIndependentMovementGroupComponent;

namespace {

Handle<SystemIndependentMovementManager> s_instance;

// Height is left out, so a system held high above a group still counts as near: an offset of (0.3,
// 2, 0.4) gives about 0.5.
float DistanceAlongFloor(const Transform& a, const Transform& b) {
    const Vector3 way = a.Position() - b.Position();
    return glm::length(Vector2(way.x, way.z));
}

} // namespace

Handle<SystemIndependentMovementManager> SystemIndependentMovementManager::s_Instance() { return s_instance; }

void SystemIndependentMovementManager::OnCreated() {
    if (s_instance)
        return Destroy();
    s_instance = this;
}

Routine SystemIndependentMovementManager::Begin() {
    Master().Initialize();
    for (const auto& [id, system] : AnatomyDataManager::Instance()->_systemStates) {
        // The holder is made below the system's object because the handle's Initialize finds its
        // holder and its system by going up the parents.
        SceneObject& holder = _SystemHandleTemplate.Instantiate(Scene(), &system._Object->Transform());
        const Handle<SystemHandle> handle = holder.FindInChildren<SystemHandle>(Inactive::Include);
        handle->Initialize(id);
        _handles.push_back(handle);
    }
    AnatomyModule::Instance()->OnModelReset.Add(*this, [this] { Choose(Master()); });
    GenericToolsManager::s_Instance()->OnToolCleared.Add(*this, [this](ToolsIds tool) {
        if (tool == ToolsIds::Dissolve)
            RessetDissolveTransform();
    });
    Choose(Master());
    co_await NextFrame();
}

Routine SystemIndependentMovementManager::End() {
    // Must come before the holders are destroyed: a held system hangs below its holder and would
    // go with it. It also empties the extra groups, which removes them.
    BringAllHome();
    Master().Destroy();
    for (const Handle<SystemHandle>& handle : std::exchange(_handles, {}))
        handle->_parentTransform->Object().Destroy();
    _SystemGroups.clear();
    s_instance = nullptr;
    co_await NextFrame();
}

/// Also out of hands.
void SystemIndependentMovementManager::BringAllHome() {
    for (const Handle<SystemHandle>& handle : _handles)
        handle->ReturnToMaster();
    Master().GroupHandle()->LetGo();
}

/// Who may only watch has the body as all others see it.
void SystemIndependentMovementManager::FollowRights() {
    const bool isEntitled = NetworkManager::Instance()->IsEntitled();
    if (std::exchange(_isEntitled, isEntitled) == isEntitled)
        return;
    // Only the loss of the right moves systems. When it comes back, the handles are merely shown
    // again.
    if (!isEntitled) {
        BringAllHome();
        Choose(Master());
    }
    for (const Handle<SystemHandle>& handle : _handles)
        handle->Show();
}

void SystemIndependentMovementManager::OnLateUpdate(float seconds) {
    if (_handles.empty())
        return;
    FollowRights();
    // In this order, since the groups' places for handles may be put back. Those that are hidden keep step.
    for (const Handle<Group>& group : std::vector(_SystemGroups))
        group->GroupHandle()->Follow();
    for (const Handle<SystemHandle>& handle : _handles)
        handle->Follow(seconds);
    const auto control = ModelTransformInteractionControllerVR::s_Instance();
    if (control && !control->MovableObject())
        Choose(Master());
}

// The group starts empty, and removal is triggered by a system leaving, so the caller has to add
// at least one or the group stays.
Group& SystemIndependentMovementManager::CreateGroup(const Vector3& position, const Quaternion& rotation) {
    SceneObject& object = Scene().Create("SystemGroup " + std::to_string(_SystemGroups.size()));
    object.Transform().SetPosition(position);
    object.Transform().SetRotation(rotation);
    Group& group = object.Add<Group>();
    _SystemGroups.push_back(group);
    group.Initialize();
    return group;
}

// Off the list first, so that no search for a near group finds it any more, then out of the hands,
// then destroyed. The caller's reference is dead afterwards.
void SystemIndependentMovementManager::Remove(Group& group) {
    std::erase(_SystemGroups, Handle(&group));
    group.GroupHandle()->LetGo();
    group._GroupDissolve->OnGrabRelease();
    group.Object().Destroy();
}

void SystemIndependentMovementManager::Choose(Group& group) {
    RessetSelectedGroups();
    group.SetSelected(true);
    if (const auto control = ModelTransformInteractionControllerVR::s_Instance())
        control->ReplaceMovableObject(group.Transform());
}

void SystemIndependentMovementManager::RessetSelectedGroups() {
    for (const Handle<Group>& group : _SystemGroups)
        group->SetSelected(false);
}

Handle<Engine::Transform> SystemIndependentMovementManager::AddSystemToGroup(SceneObject& handle,
                                                                             Group& group) {
    if (group.ContainsSystem(handle))
        return nullptr;
    const auto slot = std::ranges::find(group._SystemUiPositions, false, &SystemUiPosition::IsOccupied);
    if (slot == group._SystemUiPositions.end())
        return nullptr;
    *slot = {true, slot->UiPosition, handle};
    // List and slots change together, here and in RemoveSystemFromGroup, and the dissolve
    // materials are set after both because they depend on the members.
    group._SystemsInGroup.push_back(handle.Get<SystemHandle>());
    group.SetDissolveMaterials();
    return group.BringForward(slot);
}

void SystemIndependentMovementManager::RemoveSystemFromGroup(const SceneObject& handle, Group& group,
                                                             bool shouldRearrange) {
    const auto slot = group.SlotOf(handle);
    if (slot == group._SystemUiPositions.end())
        return;
    std::erase(group._SystemsInGroup, handle.Get<SystemHandle>());
    *slot = {false, slot->UiPosition, nullptr};
    group.SetDissolveMaterials();
    // The master stays even when empty. Another group is destroyed here with its last system, so
    // the caller must not touch it after this call.
    if (!group._IsModelHolder && group.CheckIfSystemUiPositionListIsEmpty())
        Remove(group);
    else if (shouldRearrange)
        group.Rearrange();
}

bool SystemIndependentMovementManager::IsSystemInProximityToGroup(const Engine::Transform& system) const {
    return std::ranges::any_of(_SystemGroups, [&](const Handle<Group>& group) {
        return DistanceAlongFloor(system, group->Transform()) <= _minimumDistanceFromGroup;
    });
}

Handle<Group>
SystemIndependentMovementManager::GetClosestGroupToSystem(const Engine::Transform& system) const {
    Handle<Group> closest;
    float nearest = std::numeric_limits<float>::max();
    for (const Handle<Group>& group : _SystemGroups) {
        const float distance = DistanceAlongFloor(system, group->Transform());
        // Of two groups equally far away the earlier in the list is kept, so the master wins a
        // tie.
        if (distance <= _minimumDistanceFromGroup && distance < nearest) {
            nearest = distance;
            closest = group;
        }
    }
    return closest;
}

bool SystemIndependentMovementManager::IsGroupInProximityToOtherGroup(const Group& group,
                                                                      Handle<Group>& closest) const {
    closest = nullptr;
    // Starting at the limit lets one test check both range and nearest. Unlike for systems, a
    // distance of exactly the limit is too far.
    float nearest = _minimumDistanceFromGroup;
    for (const Handle<Group>& other : _SystemGroups) {
        const float distance = DistanceAlongFloor(group.Transform(), other->Transform());
        if (other != &group && distance < nearest) {
            nearest = distance;
            closest = other;
        }
    }
    return bool(closest);
}

void SystemIndependentMovementManager::EnlistReturn(SystemHandle& handle) {
    // Counted until the callback below runs, since the glide compares this number with the length
    // of the whole queue.
    ++_returning;
    CoroutineInvoker::Instance()->EnlistSequenceFeature(
        {ReturnSystemToDefaultPosition(*handle._systemTransform),
         [manager = Handle(this), handle = Handle(&handle)] {
             if (manager)
                 --manager->_returning;
             if (handle)
                 handle->AlignWithGroup();
         }});
}

// Glides the system to the model offset in its group, upright and at scale 1. It can end early in
// two ways: a system that was taken away is left as it is, while other work in the queue makes it
// jump straight to the end.
Routine SystemIndependentMovementManager::ReturnSystemToDefaultPosition(Handle<Engine::Transform> system) {
    constexpr float Near = 0.01f, SmoothTime = 0.5f, TurnsPerSecond = 2, Longest = 3;
    const Handle<SystemIndependentMovementManager> manager = this;
    const Handle<Engine::Transform> group = system ? system->Parent() : nullptr;
    if (!group || !group->Object().Get<Group>())
        co_return; // somebody has taken it again
    const Quaternion start = system->LocalRotation();
    Vector3 velocity(0), growth(0);
    // Others who wait for the queue don't wait for this.
    const auto isAlone = [manager] {
        // With two returns and two entries in the queue they glide; a third entry from elsewhere
        // makes 3 <= 2 false and cuts the glide short.
        return manager && CoroutineInvoker::Instance()->Enlisted() <= manager->_returning;
    };
    // Only the position is tested for nearness. A system that starts within 0.01 skips the loop,
    // and its rotation and scale are set at once below.
    for (float time = 0; time < Longest && isAlone() &&
                         glm::distance(system->LocalPosition(), AnatomyModule::_ModelOffset) > Near;) {
        const float seconds = Runtime::Current().FrameSeconds();
        system->SetLocalPosition(
            SmoothDamp(system->LocalPosition(), AnatomyModule::_ModelOffset, velocity, SmoothTime, seconds));
        // The share is taken from the fixed start and grows by 2 a second: half way at 0.25 s,
        // upright from 0.5 s on.
        system->SetLocalRotation(
            glm::slerp(start, Quaternion(1, 0, 0, 0), std::min(TurnsPerSecond * time, 1.0f)));
        system->SetLocalScale(SmoothDamp(system->LocalScale(), Vector3(1), growth, SmoothTime, seconds));
        time += seconds;
        co_await FrameEnd();
        // A grab or a change of group may have come during the wait. The system then has a new
        // parent, and the final placing below must not disturb it.
        if (!system || !group || system->Parent() != group.Get())
            co_return;
    }
    system->SetLocalPosition(AnatomyModule::_ModelOffset);
    system->SetLocalRotation({1, 0, 0, 0});
    system->SetLocalScale(Vector3(1));
}

std::vector<GroupInfo> SystemIndependentMovementManager::GetCachedGroupInfos() const {
    std::vector<GroupInfo> infos;
    for (const Handle<Group>& group : _SystemGroups) {
        const Engine::Transform& place = group->Transform();
        GroupInfo& info = infos.emplace_back(place.Position(), place.Rotation(), place.LocalScale());
        for (const Handle<SystemHandle>& system : group->_SystemsInGroup)
            info._SystemIds.push_back(system->Object().Name());
    }
    return infos;
}

void SystemIndependentMovementManager::SetCachedGroupInfos(const std::vector<GroupInfo>& infos) {
    if (infos.empty())
        return;
    for (const Handle<SystemHandle>& handle : _handles)
        handle->ReturnToMaster();
    const auto place = [](const Group& group, const GroupInfo& info) {
        group.Transform().SetPosition(info._Position);
        group.Transform().SetRotation(info._Rotation);
        group.Transform().SetLocalScale(info._Scale);
    };
    // The first entry is the master's, as GetCachedGroupInfos keeps the order of the list. Just
    // its pose is used, since its systems are back there already.
    place(Master(), infos.front());
    for (std::size_t i = 1; i < infos.size(); ++i) {
        Handle<Group> group;
        for (const std::string& id : infos[i]._SystemIds) {
            const auto named = [&](const Handle<SystemHandle>& handle) {
                return handle->Object().Name() == id;
            };
            const auto handle = std::ranges::find_if(_handles, named);
            // Skips a name without a handle, and a system that an earlier entry has taken: named
            // in entries 1 and 2, it stays in 1.
            if (handle == _handles.end() || (*handle)->_assignedGroup != &Master())
                continue;
            // Made for the first system found, so that an entry without known systems leaves no
            // empty group behind.
            if (!group) { // upright, so that its handles lie on the floor
                const Vector3& there = infos[i]._Position;
                group = CreateGroup({there.x, -AnatomyModule::_ModelOffset.y, there.z}, {1, 0, 0, 0});
            }
            (*handle)->StandIn(*group);
        }
        // The saved pose comes last, so that it carries along the systems that now stand in the
        // group.
        if (group)
            place(*group, infos[i]);
    }
    Choose(Master());
}

void SystemIndependentMovementManager::GroupInfoCacheSave() const {
    AnatomyDataManager::Instance()->_CachedGroupInfos = GetCachedGroupInfos();
}

void SystemIndependentMovementManager::GroupInfoCacheLoad() {
    SetCachedGroupInfos(AnatomyDataManager::Instance()->_CachedGroupInfos);
}

void SystemIndependentMovementManager::RessetDissolveTransform() {
    for (const Handle<Group>& group : _SystemGroups) {
        if (group->_IsSelected || !_DissolveRessetSelectedOnly)
            group->ResetDissolve();
    }
}
