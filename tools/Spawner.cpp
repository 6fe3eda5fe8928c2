#include "tools/Spawner.h"

#include "anatomy/AnatomyDataManager.h"
#include "core/util/Gliding.h"
#include "engine/Runtime.h"
#include "interaction/selection/SelectablePart.h"
#include "multiuser/bus/RoomActions.h"
#include "tools/GenericToolsManager.h"
#include "tools/Limits.h"

#include <glm/gtc/constants.hpp>

#include <algorithm>

using namespace Engine;
using namespace Brantor::Anatomy;
using Brantor::Tools::Poolables::Poolable;
using Brantor::Tools::Poolables::PoolController;
using Brantor::Tools::Poolables::SpawnGroup;

namespace Brantor::Tools {

namespace {

constexpr std::size_t IdLength = 9; // of a part, before its name

GenericToolsManager& Hub() { return *GenericToolsManager::s_Instance(); }

} // namespace

void Spawner::OnCreated() { _pools = Object().FindAllInChildren<PoolController>(Inactive::Include); }

Routine Spawner::Begin() {
    AnatomyDataManager::Instance()->OnPartSpawned.Add(*this, [this](const std::string& partId) {
        for (const ToolsIds tool : MarkingTools)
            PoolOf(tool).ShowOn(partId);
    });
    for (const ToolsIds tool : MarkingTools)
        PoolOf(tool).OnShown.Add(
            *this, [this](SceneObject& mark, const std::string& system) { OnArtifactSpawned(mark, system); });
    Hub().OnReset.Add(*this, [this] { ClearAll(); });
    FollowRoom();
    co_await NextFrame();
}

Routine Spawner::End() { co_await NextFrame(); }

PoolController& Spawner::PoolOf(ToolsIds tool) const {
    const auto found = std::ranges::find(_pools, tool, [](const auto& pool) { return pool->_Tool; });
    Require(found != _pools.end(), "Each marking tool has its marks");
    return **found;
}

void Spawner::PlaceTool(const ModelPointer& pointer) {
    MoveTool(pointer);
    NeedsNewGroup = true;
    SpawnTool();
}

void Spawner::ContinueTool(bool isHeld) {
    _isHeld = isHeld && Hub().CurrentTool == ToolsIds::Spur;
    _sinceLast = 0;
}

void Spawner::OnUpdate(float seconds) {
    constexpr float Interval = 0.1f;
    if (!_isHeld)
        return;
    _sinceLast += seconds;
    if (_sinceLast < Interval)
        return;
    _sinceLast = 0;
    SpawnTool();
}

bool Spawner::IsFull() const {
    std::size_t marks = 0;
    for (const Handle<PoolController>& pool : _pools) {
        for (const SpawnGroup& group : pool->SpawnedGroups())
            marks += group.Group.size();
    }
    return marks >= Limits::Marks;
}

void Spawner::SpawnTool() {
    Gliding::EndAll(); // others may move the model meanwhile
    const std::optional<Spot> spot = GetValidHit();
    if (!spot || PoolOf(Hub().CurrentTool).IsHidden())
        return;
    if (IsFull())
        return Limits::Tell();
    const bool opensGroup = NeedsNewGroup || !Hub().CurrentContinuous;
    const Look look = AnyLook(*spot);
    Spawn(*spot, look, opensGroup);
    NeedsNewGroup = false;
    ShareAction(RoomActions::SpawnMark, spot->point, spot->partId, opensGroup && Hub().CurrentContinuous,
                look.rotation, look.share);
}

std::optional<Spawner::Spot> Spawner::GetValidHit() {
    std::normal_distribution<float> around;
    const Vector3 aside(around(_random), around(_random), around(_random));
    Ray ray = _ray;
    if (Hub().CurrentToolBrushSize > 0 && glm::length(aside) > 0)
        ray.origin += glm::normalize(aside) * Hub().CurrentToolBrushSize *
                      std::uniform_real_distribution<float>()(_random);
    const std::optional<PickHit> hit = Runtime::Current().Single<Picking>()->Cast(ray);
    const std::optional<Spot> spot = hit ? SpotOf(*hit) : std::nullopt;
    return spot && SpawnedDistanceCheck(spot->point) ? spot : std::nullopt;
}

std::optional<Spawner::Spot> Spawner::SpotOf(const PickHit& hit) const {
    const auto part = hit.collider->Object().Get<SelectablePart>();
    if (!part)
        return std::nullopt;
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    const std::string partId = data->WholePartOf(part->_Id());
    const PartInfo* info = data->_partInfos.Find(partId);
    if (!info ||
        (Hub().CurrentTool == ToolsIds::Spur && info->_SystemId != "S01")) // they grow on bones alone
        return std::nullopt;
    return Spot{partId, hit.point, hit.outward};
}

bool Spawner::SpawnedDistanceCheck(const Vector3& point) const {
    if (Hub().CurrentToolObjectDensity == 0)
        return true;
    for (const SpawnGroup& group : PoolOf(Hub().CurrentTool).SpawnedGroups()) {
        for (const Poolable& mark : group.Group) {
            if (mark.object && !group.isUndone &&
                glm::distance(mark.object->Transform().Position(), point) <= Hub().CurrentToolObjectDensity)
                return false;
        }
    }
    return true;
}

Spawner::Look Spawner::AnyLook(const Spot& spot) {
    const auto between = [&](float low, float high) {
        return std::uniform_real_distribution<float>(low, high)(_random);
    };
    const Quaternion outward =
        LookAlong(spot.outward) * glm::angleAxis(between(0, 2 * glm::pi<float>()), Vector3(0, 0, 1));
    const Quaternion part =
        AnatomyDataManager::Instance()->SpawnedObject(spot.partId)->Transform().Rotation();
    return {ToEuler(glm::inverse(part) * outward), between(1 - Hub().CurrentScaleRange, 1)};
}

void Spawner::Spawn(const Spot& spot, const Look& look, bool opensGroup) {
    const GenericToolsManager& hub = Hub();
    const Engine::Transform& holder = AnatomyDataManager::Instance()->SpawnedObject(spot.partId)->Transform();
    ToolArtifact mark;
    mark._PoolType = int(hub.CurrentTool);
    mark._PartId = spot.partId;
    mark._LocalPosition = holder.PointToLocal(spot.point);
    mark._LocalRotation = look.rotation;
    mark._LocalScale = Vector3(hub.CurrentToolObjectSize * look.share);
    mark._Color = hub.ToolColor(hub.CurrentTool);
    PoolController& pool = PoolOf(hub.CurrentTool);
    if (opensGroup || !pool.HasArtifacts())
        pool.Open(hub.CurrentContinuous);
    pool.Place(std::move(mark));
    Hub().SetToolInUse(hub.CurrentTool);
}

void Spawner::ShowContent(ToolsIds tool, bool isShown) {
    PoolOf(tool).SetArtifactsActive(isShown);
    ShareAction(RoomActions::ToolShown, isShown, int(tool));
}

void Spawner::ClearContent(ToolsIds tool) {
    PoolOf(tool).Clear();
    Hub().RemoveToolFromUse(tool);
    ShareAction(RoomActions::ClearMarks);
}

void Spawner::ClearAll() {
    for (const ToolsIds tool : MarkingTools) {
        PoolOf(tool).Clear();
        PoolOf(tool).SetArtifactsActive(true);
        Hub().RemoveToolFromUse(tool);
    }
}

std::vector<ToolArtifact> Spawner::GetToolArtifacts() const {
    std::vector<ToolArtifact> artifacts;
    for (const ToolArtifactGroup& group : Saved(false))
        artifacts.insert(artifacts.end(), group.Group.begin(), group.Group.end());
    return artifacts;
}

std::vector<ToolArtifactGroup> Spawner::GetToolArtifactsGroups() const { return Saved(true); }

std::vector<ToolArtifactGroup> Spawner::Saved(bool areStrokes) const {
    std::vector<ToolArtifactGroup> saved;
    for (const ToolsIds tool : MarkingTools) {
        for (const SpawnGroup& group : PoolOf(tool).SpawnedGroups()) {
            if (group.isUndone || group.isStroke != areStrokes)
                continue;
            ToolArtifactGroup& marks = saved.emplace_back();
            for (const Poolable& mark : group.Group)
                marks.Group.push_back(mark.record);
        }
    }
    return saved;
}

void Spawner::LoadArtifactsFromScene(const std::vector<ToolArtifact>& artifacts,
                                     const std::vector<ToolArtifactGroup>& groups) {
    const auto restore = [this](std::vector<ToolArtifact> marks, bool isStroke) {
        constexpr Vector3 Largest(0.05f); // metres; else a few would cover the screen
        const auto tool = ToolsIds(marks.empty() ? -1 : marks.front()._PoolType);
        if (!IsMarking(tool))
            return; // nothing that we could show
        for (ToolArtifact& mark : marks)
            mark._LocalScale = glm::clamp(mark._LocalScale, -Largest, Largest);
        PoolOf(tool).Restore(std::move(marks), isStroke);
        Hub().SetToolInUse(tool);
    };
    for (const ToolArtifact& artifact : artifacts)
        restore({artifact}, false);
    for (const ToolArtifactGroup& group : groups)
        restore(group.Group, true);
}

void Spawner::FollowRoom() {
    FollowAction(
        *this, RoomActions::SpawnMark,
        [this](const Vector3& point, const std::string& partName, bool opensGroup,
               const std::optional<Vector3>& rotation, const std::optional<float>& share) {
            const std::string partId = partName.substr(0, IdLength);
            const Handle<SceneObject> part = AnatomyDataManager::Instance()->SpawnedObject(partId);
            if (!part || !Serves(Hub().CurrentTool) || PoolOf(Hub().CurrentTool).IsHidden() || IsFull())
                return;
            Gliding::End(part->Transform());
            const Vector3 outward = point - part->Transform().Position(); // nearly
            const Spot spot{partId, point, glm::length(outward) > 0 ? outward : Vector3(0, 0, 1)};
            const Look look = AnyLook(spot);
            Spawn(spot,
                  {rotation.value_or(look.rotation), std::clamp(share.value_or(look.share), 0.0f, 1.0f)},
                  opensGroup || !Hub().CurrentContinuous);
        });
    FollowAction(*this, RoomActions::ClearMarks, [this] {
        if (Serves(Hub().CurrentTool))
            ClearContent(Hub().CurrentTool);
    });
}

} // namespace Brantor::Tools
