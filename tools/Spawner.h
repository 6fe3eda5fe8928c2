#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/picking/Picking.h"
#include "tools/PointerTool.h"
#include "tools/ToolArtifactGroup.h"
#include "tools/marks/PoolController.h"

#include <functional>
#include <optional>
#include <random>
#include <string>
#include <vector>

namespace Brantor::Tools {

/// Sets marks of growths, spurs and pain on the parts under the pointer. They follow their parts, go with
/// them and come back with them.
class Spawner : public Engine::Component, public Manager, public PointerTool {
public:
    RECORD(Spawner)
    using ToolsIds = Anatomy::ToolsIds;

    void ClearAll();
    /// A mark has come into the scene, on this part.
    Engine::Event<Engine::SceneObject&, const Anatomy::PartState&> OnArtifactSpawned;

    // For saved scenes: marks that stand alone, and strokes.
    std::vector<Anatomy::ToolArtifact> GetToolArtifacts() const;
    std::vector<Anatomy::ToolArtifactGroup> GetToolArtifactsGroups() const;
    void LoadArtifactsFromScene(const std::vector<Anatomy::ToolArtifact>& artifacts,
                                const std::vector<Anatomy::ToolArtifactGroup>& groups);
    void Keep(const TraceNames::Stays& stays);
    /// The others in the room have lost some of these, and get all of it.
    void TellAgain(const std::function<bool(const TraceNames::Counted&)>& areLost);

    bool Serves(ToolsIds tool) const override { return Anatomy::IsMarking(tool); }
    void PlaceTool(const ModelPointer& pointer) override;
    void MoveTool(const ModelPointer& pointer) override { _ray = pointer.Ray(); }
    void ContinueTool(bool isHeld) override;
    std::string Left() const override { return _next.number > 0 ? _next.name : std::string(); }
    bool HasContent(ToolsIds tool) const override { return PoolOf(tool).HasArtifacts(); }
    bool IsContentShown(ToolsIds tool) const override { return !PoolOf(tool).IsHidden(); }
    /// None are set while a tool's marks are hidden.
    void ShowContent(ToolsIds tool, bool isShown) override;
    void ClearContent(ToolsIds tool) override;
    std::string Undo(ToolsIds tool, const TraceNames::Choice& isMeant) override {
        return Switch(tool, true, isMeant);
    }
    std::string Redo(ToolsIds tool, const TraceNames::Choice& isMeant) override {
        return Switch(tool, false, isMeant);
    }
    std::vector<std::pair<int, NetValues>> BesideScene() const override;

protected:
    void OnCreated() override;
    void OnUpdate(float seconds) override;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    /// A place on a part; `partId` is never that of a subpart.
    struct Spot {
        std::string partId;
        Engine::Vector3 point, outward;
    };
    /// How a mark lies in its part's space, and its share of the size that is set.
    struct Look {
        Engine::Vector3 rotation{0};
        float share = 1;
    };
    Look AnyLook(const Spot& spot);
    /// Its place in what one press of the pointer leaves.
    struct Stroke {
        std::string name; // of all that
        int number = 0;   // of this mark
    };
    std::optional<Spot> GetValidHit();
    std::optional<Spot> SpotOf(const Engine::PickHit& hit) const;
    std::size_t CountMarks() const;
    /// For another one. What isn't there any more makes it.
    bool HasRoom();
    std::string Switch(ToolsIds tool, bool isBack, const TraceNames::Choice& isMeant);
    void TellInUse(ToolsIds tool) const;
    bool SpawnedDistanceCheck(const Engine::Vector3& point) const;
    void SpawnTool();
    void TellLost();
    void Spawn(Anatomy::ToolArtifact mark, const Stroke& stroke);
    void RemoveOldest();
    void SetNames(const std::vector<TraceNames::Counted>& names);
    void FollowRoom();

    std::vector<Anatomy::ToolArtifactGroup> Saved(bool areStrokes) const;
    Poolables::PoolController& PoolOf(ToolsIds tool) const;

    std::vector<Engine::Handle<Poolables::PoolController>> _pools; // one for each marking tool
    std::mt19937 _random{std::random_device{}()};
    Stroke _next;
    Engine::Ray _ray; // that the pointer has now
    bool _isHeld = false;
    float _sinceLast = 0; // seconds
};

} // namespace Brantor::Tools
