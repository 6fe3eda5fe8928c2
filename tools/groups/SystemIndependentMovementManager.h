#pragma once

#include "anatomy/GroupInfo.h"
#include "core/scheduling/Manager.h"
#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/Template.h"
#include "tools/groups/SystemIndependentMovementGroupComponent.h"
#include "tools/groups/SystemIndependentMovementUIComponent.h"

#include <vector>

/// In a headset users pull body systems out of the body by handles, and arrange them in groups that are moved
/// each by itself. Others in a room don't see it.
class SystemIndependentMovementManager : public Engine::Component, public Brantor::Manager {
public:
    RECORD(SystemIndependentMovementManager, _SystemGroups, _radius, _SystemsCount, _minimumDistanceFromGroup,
           _DissolveRessetSelectedOnly, _SimUiOnGroupTemplate, _SystemHandleTemplate)
    using Group = SystemIndependentMovementGroupComponent;
    using SystemHandle = SystemIndependentMovementUIComponent;

    /// Null where bodies can't be taken apart.
    static Engine::Handle<SystemIndependentMovementManager> s_Instance();

    /// The first one is the master group: the body itself, where systems belong. It always stays.
    std::vector<Engine::Handle<Group>> _SystemGroups;
    float _radius = 0;                     // of the ring on which a group's handles lie
    int _SystemsCount = 0;                 // places on that
    float _minimumDistanceFromGroup = 0.5; // along the floor; what is nearer joins the group
    bool _DissolveRessetSelectedOnly = false;
    Engine::Template _SimUiOnGroupTemplate, _SystemHandleTemplate;

    Group& Master() const { return *_SystemGroups.front(); }
    /// A new one, without systems yet.
    Group& CreateGroup(const Engine::Vector3& position, const Engine::Quaternion& rotation);
    /// What the user moves, turns and scales from now on.
    void Choose(Group& group);
    void RessetSelectedGroups();

    /// The handle's place there; null when none is free, or when it is a member already.
    Engine::Handle<Engine::Transform> AddSystemToGroup(Engine::SceneObject& handle, Group& group);
    /// A group that is empty then goes.
    void RemoveSystemFromGroup(const Engine::SceneObject& handle, Group& group, bool shouldRearrange);

    bool IsSystemInProximityToGroup(const Engine::Transform& system) const;
    Engine::Handle<Group> GetClosestGroupToSystem(const Engine::Transform& system) const;
    bool IsGroupInProximityToOtherGroup(const Group& group, Engine::Handle<Group>& closest) const;

    /// It glides home in its group, behind others that do.
    void EnlistReturn(SystemHandle& handle);

    std::vector<Brantor::Anatomy::GroupInfo> GetCachedGroupInfos() const;
    /// At once. Systems that no group there names are in the master group then.
    void SetCachedGroupInfos(const std::vector<Brantor::Anatomy::GroupInfo>& infos);
    void GroupInfoCacheSave() const;
    void GroupInfoCacheLoad();

    /// Takes away the groups' own cuts.
    void RessetDissolveTransform();

protected:
    void OnCreated() override;
    void OnLateUpdate(float seconds) override;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void FollowRights();
    void BringAllHome();
    Engine::Routine ReturnSystemToDefaultPosition(Engine::Handle<Engine::Transform> system);
    void Remove(Group& group);

    std::vector<Engine::Handle<SystemHandle>> _handles; // one for each system of the body
    std::size_t _returning = 0;                         // in the queue
    bool _isEntitled = true;
};
