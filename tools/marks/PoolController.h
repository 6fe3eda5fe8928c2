#pragma once

#include "anatomy/ToolArtifact.h"
#include "engine/Component.h"
#include "engine/Event.h"
#include "engine/SceneObject.h"
#include "engine/drawing/Material.h"
#include "tools/ToolsIds.h"
#include "tools/marks/MarkShape.h"

#include <memory>
#include <string>
#include <vector>

namespace Brantor::Tools::Poolables {

/// A mark, which may lie on a part that isn't in the scene.
struct Poolable {
    Anatomy::ToolArtifact record;
    Engine::Handle<Engine::SceneObject> object;
};

/// What one press of the pointer has left, until it was let go.
struct SpawnGroup {
    std::vector<Poolable> Group;
    bool isStroke = false; // else one that stands alone
    bool isUndone = false;
};

/// The marks of one tool, and ready objects for the next ones.
class PoolController : public Engine::Component {
public:
    RECORD(PoolController, _Tool, _Shape, _Roughness)

    Anatomy::ToolsIds _Tool = Anatomy::ToolsIds::Growth;

    const std::vector<SpawnGroup>& SpawnedGroups() const { return _groups; }
    bool HasArtifacts() const { return !_groups.empty(); }
    bool IsHidden() const { return _isHidden; }

    void Open(bool isStroke) { _groups.push_back({{}, isStroke, false}); }
    /// Gives it a name of its own, and a place in the last group.
    void Place(Anatomy::ToolArtifact artifact);
    void Restore(std::vector<Anatomy::ToolArtifact> artifacts, bool isStroke);
    void Clear();

    // What was taken back waits before all others, the latest first.
    void Undo();
    void Redo();
    void SetArtifactsActive(bool status);

    /// Gives objects to those marks whose parts have come into the scene.
    void ShowOn(const std::string& partId);

    Engine::Event<Engine::SceneObject&, const std::string&> OnShown; // with the system of the part

protected:
    void OnCreated() override;

private:
    void Show(const SpawnGroup& group, Poolable& mark);
    Engine::SceneObject& Take();
    void Release(Poolable& mark);
    bool IsShown(const SpawnGroup& group) const { return !_isHidden && !group.isUndone; }
    void UpdateActive();

    MarkShape _Shape;
    float _Roughness = 0.5f;
    Engine::MeshRef _mesh;
    std::shared_ptr<const Engine::Material> _material;
    std::vector<SpawnGroup> _groups;
    std::vector<Engine::Handle<Engine::SceneObject>> _ready; // switched off, below this object
    bool _isHidden = false;
    int _lastNumber = 0; // in the marks' names
};

} // namespace Brantor::Tools::Poolables
