/*
 * Puts marks on the parts of the body, keeps them in one pool per marking tool and tells the room
 * of each. The pointer's ray goes through GetValidHit to a spot on a part, AnyLook turns and sizes
 * the mark, and Spawn hands it to the pool, as it does with marks from others once their values
 * are bounded. `_next` carries the name and number that tie the marks of a stroke together, here
 * and in the room. Scenes store the marks without these names, so BesideScene sends them
 * separately, in the order in which the scene lists its groups.
 */
#include "tools/Spawner.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/FeatureMappingManager.h"
#include "core/util/Gliding.h"
#include "engine/Runtime.h"
#include "interaction/selection/BonemapSelect.h"
#include "interaction/selection/SelectablePart.h"
#include "multiuser/bus/RoomActions.h"
#include "tools/GenericToolsManager.h"
#include "tools/Limits.h"
#include "tools/TraceActions.h"

#include <glm/gtc/constants.hpp>

#include <algorithm>
#include <iterator>
#include <limits>

using namespace Engine;
using namespace Brantor::Anatomy;
using Brantor::Tools::Poolables::Poolable;
using Brantor::Tools::Poolables::PoolController;
using Brantor::Tools::Poolables::SpawnGroup;

namespace Brantor::Tools {

namespace {

constexpr std::size_t IdLength = 9; // of a part, before its name
constexpr int Highest = 1'000'000;  // number of a mark that any hand reaches

GenericToolsManager& Hub() { return *GenericToolsManager::s_Instance(); }

/// As somebody else sets it.
NetValues ValuesOf(const Poolable& mark, const SpawnGroup& group, ToolsIds tool) {
    const ToolArtifact& record = mark.record;
    const Color& color = record._Color;
    // A mark without an object has no place in the world and sends zero; receivers go by its place
    // on the part. The values stand in the order in which FollowRoom takes them.
    return RoomActions::SpawnMark.Named(mark.object ? mark.object->Transform().Position() : Vector3(0),
                                        record._PartId, mark.index == 0 && group.isStroke, int(tool),
                                        group.name, mark.index, record._LocalPosition, record._LocalRotation,
                                        record._LocalScale.x, Vector3(color.r, color.g, color.b));
}

} // namespace

// Pools that are switched off count too, since PoolOf has to find one for each marking tool.
void Spawner::OnCreated() { _pools = Object().FindAllInChildren<PoolController>(Inactive::Include); }

Routine Spawner::Begin() {
    // A part or map that comes or goes changes what marks can be shown on, so the pools of all
    // marking tools look at it anew.
    const auto showOn = [this](const std::string& partId) {
        for (const ToolsIds tool : MarkingTools)
            PoolOf(tool).ShowOn(partId);
    };
    AnatomyDataManager::Instance()->OnPartSpawned.Add(*this, showOn);
    FeatureMappingManager::Instance()->OnFeatureMapSpawned.Add(*this, showOn);
    FeatureMappingManager::Instance()->OnFeatureMapRemoved.Add(*this, showOn);
    for (const ToolsIds tool : MarkingTools)
        PoolOf(tool).OnShown.Add(
            *this, [this](SceneObject& mark, const PartState& part) { OnArtifactSpawned(mark, part); });
    Hub().OnReset.Add(*this, [this] { ClearAll(); });
    FollowRoom();
    co_await NextFrame();
}

Routine Spawner::End() { co_await NextFrame(); }

PoolController& Spawner::PoolOf(ToolsIds tool) const {
    const auto found = std::ranges::find(_pools, tool, [](const auto& pool) { return pool->_Tool; });
    // Fails for a tool without a pool. Numbers from the room or a scene are therefore checked
    // before they get here.
    Require(found != _pools.end(), "Each marking tool has its marks");
    return **found;
}

void Spawner::PlaceTool(const ModelPointer& pointer) {
    MoveTool(pointer);
    // A new name with number 0: each press begins a stroke of its own.
    _next = {TraceNames::New(Hub().CurrentTool)};
    SpawnTool();
}

void Spawner::ContinueTool(bool isHeld) {
    // Of all tools, this one goes on by itself while held. The wait begins anew, so the next mark
    // comes 0.1 seconds later at the earliest.
    _isHeld = isHeld && Hub().CurrentTool == ToolsIds::Spur;
    _sinceLast = 0;
}

void Spawner::OnUpdate(float seconds) {
    constexpr float Interval = 0.1f;
    // Before the return below, as it has to go on while nothing is held.
    TellLost();
    if (!_isHeld)
        return;
    _sinceLast += seconds;
    if (_sinceLast < Interval)
        return;
    // Starts from zero instead of keeping the rest: after a frame of 0.35 seconds there is one
    // mark, not three.
    _sinceLast = 0;
    SpawnTool();
}

void Spawner::TellLost() {
    for (const ToolsIds tool : MarkingTools) {
        for (const SpawnGroup& group : PoolOf(tool).TakeUntold()) {
            for (const Poolable& mark : group.Group)
                ShareValues(RoomActions::SpawnMark.Key(), ValuesOf(mark, group, tool));
        }
    }
}

// Groups that have been taken away but are still kept count as well, which is why HasRoom can gain
// room by forgetting them.
std::size_t Spawner::CountMarks() const {
    std::size_t marks = 0;
    for (const Handle<PoolController>& pool : _pools) {
        for (const SpawnGroup& group : pool->SpawnedGroups())
            marks += group.Group.size();
    }
    return marks;
}

bool Spawner::HasRoom() {
    if (CountMarks() < Limits::Marks)
        return true;
    // Not before the limit is reached, because what is forgotten here can't be brought back.
    for (const Handle<PoolController>& pool : _pools)
        pool->ForgetGone();
    return CountMarks() < Limits::Marks;
}

void Spawner::SpawnTool() {
    Gliding::EndAll(); // others may move the model meanwhile
    const GenericToolsManager& hub = Hub();
    const std::optional<Spot> spot = GetValidHit();
    // Nothing is added to marks that are hidden, as the user wouldn't see it.
    if (!spot || PoolOf(hub.CurrentTool).IsHidden())
        return;
    // This user is told and gets no mark; for marks from others, FollowRoom removes old ones
    // instead.
    if (!HasRoom())
        return Limits::Tell();
    // Tools that don't draw strokes get a name for each mark, so that each can be taken back
    // alone. A stroke that was removed meanwhile is not continued under its old name.
    if (!hub.CurrentContinuous || PoolOf(hub.CurrentTool).IsGone(_next.name)) // by somebody else
        _next = {TraceNames::New(hub.CurrentTool)};
    const Look look = AnyLook(*spot);
    const Handle<SceneObject> part = AnatomyDataManager::Instance()->ShownObject(spot->partId);
    const Color color = hub.ToolColor(hub.CurrentTool);
    // Place and turn are those on the part, so the mark moves along with it and fits a model that
    // stands elsewhere.
    const ToolArtifact mark{._PoolType = int(hub.CurrentTool),
                            ._PartId = spot->partId,
                            ._LocalPosition = part->Transform().PointToLocal(spot->point),
                            ._LocalRotation = look.rotation,
                            ._LocalScale = Vector3(hub.CurrentToolObjectSize * look.share),
                            ._Color = color};
    Spawn(mark, _next);
    ShareAction(RoomActions::SpawnMark, spot->point, spot->partId, _next.number == 0 && hub.CurrentContinuous,
                mark._PoolType, _next.name, _next.number, mark._LocalPosition, mark._LocalRotation,
                mark._LocalScale.x, Vector3(color.r, color.g, color.b));
    // A try that finds no spot returns earlier and uses no number, so a stroke's numbers have no
    // gaps.
    ++_next.number;
}

std::optional<Spawner::Spot> Spawner::GetValidHit() {
    std::normal_distribution<float> around;
    const Vector3 aside(around(_random), around(_random), around(_random));
    Ray ray = _ray;
    // Moves the ray's origin in any direction, by up to the brush size: with 0.02 and a draw of
    // 0.5 it is 0.01. A direction of length zero can't be normalized and leaves the ray as it is.
    if (Hub().CurrentToolBrushSize > 0 && glm::length(aside) > 0)
        ray.origin += glm::normalize(aside) * Hub().CurrentToolBrushSize *
                      std::uniform_real_distribution<float>()(_random);
    const std::optional<PickHit> hit = Runtime::Current().Single<Picking>()->Cast(ray);
    const std::optional<Spot> spot = hit ? SpotOf(*hit) : std::nullopt;
    // A spot too near to another mark counts as no hit. Nothing is tried again until the next
    // call.
    return spot && SpawnedDistanceCheck(spot->point) ? spot : std::nullopt;
}

std::optional<Spawner::Spot> Spawner::SpotOf(const PickHit& hit) const {
    const auto part = hit.collider->Object().Get<SelectablePart>();
    const auto region = hit.collider->Object().Get<BonemapSelect>(); // of the map that shows the part
    if (!part && !region)
        return std::nullopt;
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    const std::string partId = data->WholePartOf(part ? part->_Id() : region->_PartID);
    // Parts that the table doesn't know get no marks, since receivers would drop them too.
    const PartInfo* info = data->_partInfos.Find(partId);
    if (!info ||
        (Hub().CurrentTool == ToolsIds::Spur && info->_SystemId != "S01")) // they grow on bones alone
        return std::nullopt;
    return Spot{partId, hit.point, hit.outward};
}

bool Spawner::SpawnedDistanceCheck(const Vector3& point) const {
    // The value is the least distance between marks, so more of it means fewer of them, and zero
    // lets them lie anywhere. With 0.02, a spot exactly 0.02 away is refused and one at 0.021 is
    // taken.
    if (Hub().CurrentToolObjectDensity == 0)
        return true;
    for (const SpawnGroup& group : PoolOf(Hub().CurrentTool).SpawnedGroups()) {
        for (const Poolable& mark : group.Group) {
            // Marks that were taken back, or whose part isn't shown, keep no place free.
            if (mark.object && group.IsThere() &&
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
    // A hit without a direction gets the z axis, as LookAlong needs one to look along.
    const Vector3 away = glm::length(spot.outward) > 0 ? spot.outward : Vector3(0, 0, 1);
    const Quaternion outward =
        LookAlong(away) * glm::angleAxis(between(0, 2 * glm::pi<float>()), Vector3(0, 0, 1));
    // The part's own turn is taken out, because the pool keeps turns on the part.
    const Quaternion part = AnatomyDataManager::Instance()->ShownObject(spot.partId)->Transform().Rotation();
    // A range of 0.3 gives sizes from 0.7 to 1 of the full one. It must not be negative, or the
    // bounds would change places.
    return {ToEuler(glm::inverse(part) * outward), between(1 - Hub().CurrentScaleRange, 1)};
}

void Spawner::Spawn(ToolArtifact mark, const Stroke& stroke) {
    const auto tool = ToolsIds(mark._PoolType);
    // Asks the profile of the mark's own tool, not the current one: others may use another tool.
    PoolOf(tool).Place(std::move(mark), stroke.name, stroke.number, Hub().Profile(tool).Continuous);
    Hub().SetToolInUse(tool);
}

/// Of all tools.
void Spawner::RemoveOldest() {
    // A pool without groups gets the largest number and so never wins over one that has some. At
    // least one group has to exist, which holds where FollowRoom calls this at the limit. The
    // whole first group goes, often more than one mark.
    const auto begun = [](const Handle<PoolController>& pool) {
        constexpr double Never = std::numeric_limits<double>::max();
        return pool->SpawnedGroups().empty() ? Never : pool->SpawnedGroups().front().begun;
    };
    (*std::ranges::min_element(_pools, {}, begun))->RemoveFirst();
}

void Spawner::ShowContent(ToolsIds tool, bool isShown) {
    PoolOf(tool).SetArtifactsActive(isShown);
    ShareAction(RoomActions::ToolShown, isShown, int(tool));
}

void Spawner::ClearContent(ToolsIds tool) {
    // Read before the marks go. Others get these names and not just the tool, so that a mark they
    // have made meanwhile stays.
    const std::string names = PoolOf(tool).NamesToRemove();
    PoolOf(tool).Remove(names);
    TellInUse(tool);
    ShareAction(RoomActions::ClearMarks, int(tool), names);
}

void Spawner::TellInUse(ToolsIds tool) const {
    if (PoolOf(tool).HasArtifacts())
        Hub().SetToolInUse(tool);
    else
        Hub().RemoveToolFromUse(tool);
}

std::string Spawner::Switch(ToolsIds tool, bool isBack, const TraceNames::Choice& isMeant) {
    std::string name = PoolOf(tool).Switch(isBack, isMeant);
    // After the pool's change, since the group that went or came back may be the tool's only one.
    TellInUse(tool);
    return name;
}

void Spawner::ClearAll() {
    for (const ToolsIds tool : MarkingTools) {
        PoolOf(tool).Clear();
        // A pool left hidden would refuse new marks in SpawnTool. Nothing here is told to the
        // room.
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
            // Groups taken back don't get into scenes. The others keep their order by tool and
            // then by pool, on which the names of BesideScene rely.
            if (!group.IsThere() || group.isStroke != areStrokes)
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
        // A group is taken to be of one tool, that of its first mark. An empty one gets a number
        // that stands for none and is left out.
        const auto tool = ToolsIds(marks.empty() ? -1 : marks.front()._PoolType);
        if (!IsMarking(tool))
            return; // nothing that we could show
        for (ToolArtifact& mark : marks)
            mark._LocalScale = glm::clamp(mark._LocalScale, -Largest, Largest);
        // For a scene from the room no new names are made, as the sender's come separately through
        // SetNames. One of this user's own gets new names at once.
        PoolOf(tool).Restore(std::move(marks), NetworkManager::SentFromNet() ? "" : TraceNames::New(tool),
                             isStroke);
        Hub().SetToolInUse(tool);
    };
    // Single marks come before strokes, and each is a group by itself, just as BesideScene lists
    // their names.
    for (const ToolArtifact& artifact : artifacts)
        restore({artifact}, false);
    for (const ToolArtifactGroup& group : groups)
        restore(group.Group, true);
}

void Spawner::Keep(const TraceNames::Stays& stays) {
    for (const ToolsIds tool : MarkingTools) {
        PoolOf(tool).Keep(stays);
        TellInUse(tool);
    }
}

void Spawner::TellAgain(const std::function<bool(const TraceNames::Counted&)>& areLost) {
    for (const ToolsIds tool : MarkingTools)
        PoolOf(tool).TellAgain(areLost);
}

std::vector<std::pair<int, NetValues>> Spawner::BesideScene() const {
    std::vector<std::pair<int, NetValues>> steps;
    std::vector<TraceNames::Counted> names;
    const auto addGone = [&steps](const SpawnGroup& group, ToolsIds tool) {
        for (const Poolable& mark : group.Group)
            steps.emplace_back(RoomActions::SpawnMark.Key(), ValuesOf(mark, group, tool));
    };
    for (const ToolsIds tool : MarkingTools) {
        // A tool that has a stroke A and then a single mark B gives B, A. With another order,
        // names would land on the wrong groups.
        for (const bool isStroke : {false, true}) { // as in scenes
            for (const SpawnGroup& group : PoolOf(tool).SpawnedGroups()) {
                // Groups taken back are in no scene, so their marks are sent in full; the first
                // pass does this for both kinds, so that they go once.
                if (!group.IsThere() && !isStroke)
                    addGone(group, tool);
                else if (group.IsThere() && group.isStroke == isStroke)
                    names.push_back({group.name, group.Group.size()});
            }
        }
    }
    if (!names.empty())
        steps.emplace_back(TraceActions::MarkNames.Key(),
                           TraceActions::MarkNames.Named(TraceNames::ToText(names)));
    // Last, when the receiver already has the marks and their names.
    for (const ToolsIds tool : MarkingTools)
        std::ranges::move(PoolOf(tool).StepsBesideScene(), std::back_inserter(steps));
    return steps;
}

void Spawner::SetNames(const std::vector<TraceNames::Counted>& names) {
    for (const ToolsIds tool : MarkingTools) {
        // The name itself tells the tool. Copying keeps the order, and a tool without names gets
        // an empty list.
        std::vector<TraceNames::Counted> ofTool;
        std::ranges::copy_if(names, std::back_inserter(ofTool),
                             [tool](const auto& group) { return TraceNames::ToolOf(group.name) == tool; });
        PoolOf(tool).SetNames(ofTool);
    }
}

void Spawner::FollowRoom() {
    FollowAction(*this, RoomActions::SpawnMark,
                 [this](const Vector3&, const std::string& partName, bool, int toolsId,
                        const std::string& name, int number, const Vector3& place, const Vector3& rotation,
                        float size, const Vector3& color) {
                     const auto tool = ToolsIds(toolsId);
                     // A text shorter than that is taken whole and then fails the search among the
                     // parts.
                     const std::string partId = partName.substr(0, IdLength);
                     if (!IsMarking(tool) || !AnatomyDataManager::Instance()->_partInfos.contains(partId))
                         return;
                     const Vector3 shown = glm::clamp(color, 0.0f, 1.0f);
                     // By the profile of the mark's tool, so that nobody can send one larger than
                     // that tool allows.
                     const float largest = Hub().Profile(tool).Size().MaxValue;
                     // Each round removes a group, until the count is below the limit: a mark from
                     // the room is taken in, while the oldest ones give way.
                     while (!HasRoom())
                         RemoveOldest();
                     // The number is kept within its range, so -5 becomes 0 and 5,000,000 becomes
                     // 1,000,000.
                     Spawn({._PoolType = toolsId,
                            ._PartId = partId,
                            ._LocalPosition = place,
                            ._LocalRotation = rotation,
                            ._LocalScale = Vector3(std::clamp(size, 0.0f, largest)),
                            ._Color = {shown.x, shown.y, shown.z, 1}},
                           {TraceNames::Of(tool, name), std::clamp(number, 0, Highest)});
                 });
    FollowAction(*this, TraceActions::MarkNames,
                 [this](const std::string& names) { SetNames(TraceNames::Read(names)); });
    FollowAction(*this, RoomActions::ClearMarks, [this](int toolsId, const std::string& names) {
        const auto tool = ToolsIds(toolsId);
        // Asked first, since PoolOf fails for a tool that has no marks.
        if (!Serves(tool))
            return;
        PoolOf(tool).Remove(names);
        TellInUse(tool);
    });
}

} // namespace Brantor::Tools
