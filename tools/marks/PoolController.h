#pragma once

#include "anatomy/PartState.h"
#include "engine/Component.h"
#include "engine/Event.h"
#include "engine/SceneObject.h"
#include "engine/drawing/Material.h"
#include "tools/ToolsIds.h"
#include "tools/TraceSteps.h"
#include "tools/marks/MarkShape.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace Brantor::Tools::Poolables {

/// A mark, which may lie on a part that isn't in the scene.
struct Poolable {
    Anatomy::ToolArtifact record;
    Engine::Handle<Engine::SceneObject> object;
    int index = 0; // in its group
};

struct SpawnGroup : Trace {
    std::vector<Poolable> Group;
    bool isStroke = false; // else one that stands alone
    double begun = 0;      // seconds
    bool isUntold = false; // the others in the room lack some of it
};

/// The marks of one tool, and ready objects for the next ones.
class PoolController : public Engine::Component {
public:
    RECORD(PoolController, _Tool, _Shape, _Roughness)

    Anatomy::ToolsIds _Tool = Anatomy::ToolsIds::Growth;

    const std::vector<SpawnGroup>& SpawnedGroups() const { return _groups; }
    bool HasArtifacts() const;
    /// There was a group of this name.
    bool IsGone(const std::string& name) const;
    bool IsHidden() const { return _isHidden; }

    /// Gives it a name of its own, and a place in this group, which may begin with it. Whatever has that
    /// place already stays.
    void Place(Anatomy::ToolArtifact artifact, const std::string& group, int index, bool isStroke);
    /// A new group.
    void Restore(std::vector<Anatomy::ToolArtifact> artifacts, const std::string& name, bool isStroke);
    /// Of the groups that a workspace has brought, in their order.
    void SetNames(const std::vector<TraceNames::Counted>& names);
    void Clear();
    void RemoveFirst();
    /// No way leads back to them any more.
    void ForgetGone();
    void Keep(const TraceNames::Stays& stays);
    void TellAgain(const std::function<bool(const TraceNames::Counted&)>& areLost);
    /// Those that are there, which counts as told.
    std::vector<SpawnGroup> TakeUntold();

    // As `TraceSteps`.
    std::string Switch(bool isBack, const TraceNames::Choice& isMeant);
    std::string NamesToRemove() { return TraceSteps::NamesToRemove(TraceSteps::Of(_groups), _Tool); }
    void Remove(const std::string& names);
    std::vector<std::pair<int, NetValues>> StepsBesideScene() const {
        return TraceSteps::BesideScene(TraceSteps::Of(_groups), _Tool);
    }
    void SetArtifactsActive(bool status);

    /// On a part that has come into the scene, or on what is seen in its place from now on.
    void ShowOn(const std::string& partId);

    Engine::Event<Engine::SceneObject&, const Anatomy::PartState&> OnShown; // on this part

protected:
    void OnCreated() override;

private:
    SpawnGroup& Open(const std::string& name, bool isStroke);
    void Show(const SpawnGroup& group, Poolable& mark);
    Engine::SceneObject& Take();
    void Release(Poolable& mark);
    void ReleaseAll(SpawnGroup& group);
    bool IsShown(const SpawnGroup& group) const { return !_isHidden && group.IsThere(); }
    void UpdateActive();

    MarkShape _Shape;
    float _Roughness = 0.5f;
    Engine::MeshRef _mesh;
    std::shared_ptr<const Engine::Material> _material;
    std::vector<SpawnGroup> _groups;                         // in the order in which they were begun
    std::vector<Engine::Handle<Engine::SceneObject>> _ready; // switched off, below this object
    bool _isHidden = false;
    int _lastNumber = 0; // in the marks' names
    TraceSteps _steps;
};

} // namespace Brantor::Tools::Poolables
