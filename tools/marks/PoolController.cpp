#include "tools/marks/PoolController.h"

#include "anatomy/AnatomyDataManager.h"
#include "engine/Scene.h"
#include "engine/Text.h"
#include "engine/drawing/MeshRenderer.h"

#include <algorithm>

using namespace Engine;
using Brantor::Anatomy::AnatomyDataManager;
using Brantor::Anatomy::PartState;
using Brantor::Anatomy::ToolArtifact;

namespace Brantor::Tools::Poolables {

void PoolController::OnCreated() {
    _mesh = _Shape.MakeMesh();
    Material material("surface");
    material.Set("roughness", _Roughness);
    material.Set("specular", 0.045f);
    material.Set("warmth", 0.5f);
    material.Set("wrap", 0.25f);
    _material = std::make_shared<const Material>(std::move(material));
}

void PoolController::Place(ToolArtifact artifact) {
    artifact._ArtId = Object().Name() + std::to_string(++_lastNumber);
    SpawnGroup& group = _groups.back();
    Show(group, group.Group.emplace_back(Poolable{std::move(artifact), nullptr}));
}

void PoolController::Restore(std::vector<ToolArtifact> artifacts, bool isStroke) {
    Open(isStroke);
    SpawnGroup& group = _groups.back();
    for (ToolArtifact& artifact : artifacts) {
        const std::size_t number = artifact._ArtId.find_last_not_of("0123456789") + 1;
        _lastNumber = std::max(_lastNumber, int(ParseInt(artifact._ArtId.substr(number)).value_or(0)));
        Show(group, group.Group.emplace_back(Poolable{std::move(artifact), nullptr}));
    }
}

void PoolController::ShowOn(const std::string& partId) {
    for (SpawnGroup& group : _groups) {
        for (Poolable& mark : group.Group) {
            if (mark.record._PartId == partId)
                Show(group, mark);
        }
    }
}

void PoolController::Show(const SpawnGroup& group, Poolable& mark) {
    const Handle<PartState>* part = AnatomyDataManager::Instance()->_SpawnedParts.Find(mark.record._PartId);
    if (mark.object || !part)
        return;
    SceneObject& object = Take();
    object.Transform().SetParent(&(*part)->_PartObject->Transform());
    object.Transform().SetLocalPosition(mark.record._LocalPosition);
    object.Transform().SetLocalEuler(mark.record._LocalRotation);
    object.Transform().SetLocalScale(mark.record._LocalScale);
    object.Get<MeshRenderer>()->SetColor("color", mark.record._Color);
    object.Get<MeshRenderer>()->SetColor("scatter", mark.record._Color);
    object.SetActive(IsShown(group));
    mark.object = object;
    OnShown(object, (*part)->_PartInfo()._SystemId);
}

SceneObject& PoolController::Take() {
    std::erase(_ready, nullptr);
    if (!_ready.empty()) {
        const Handle<SceneObject> object = _ready.back();
        _ready.pop_back();
        return *object;
    }
    SceneObject& object = Scene().Create(Object().Name(), &Transform());
    object.SetTag("Poolable"); // it is no part of the model that it lies on
    MeshRenderer& renderer = object.Add<MeshRenderer>();
    renderer.SetMesh(_mesh);
    renderer.SetMaterial(_material);
    return object;
}

void PoolController::Release(Poolable& mark) {
    constexpr std::size_t maxSize = 100;
    const Handle<SceneObject> object = std::exchange(mark.object, nullptr);
    if (!object)
        return;
    if (_ready.size() >= maxSize)
        return object->Destroy();
    object->SetActive(false);
    object->Transform().SetParent(&Transform());
    _ready.push_back(object);
}

void PoolController::Clear() {
    for (SpawnGroup& group : _groups) {
        for (Poolable& mark : group.Group)
            Release(mark);
    }
    _groups.clear();
}

void PoolController::Undo() {
    if (_groups.empty() || _groups.back().isUndone)
        return;
    _groups.back().isUndone = true;
    std::ranges::rotate(_groups, _groups.end() - 1);
    UpdateActive();
}

void PoolController::Redo() {
    if (_groups.empty() || !_groups.front().isUndone)
        return;
    _groups.front().isUndone = false;
    std::ranges::rotate(_groups, _groups.begin() + 1);
    UpdateActive();
}

void PoolController::SetArtifactsActive(bool status) {
    _isHidden = !status;
    UpdateActive();
}

void PoolController::UpdateActive() {
    for (const SpawnGroup& group : _groups) {
        for (const Poolable& mark : group.Group) {
            if (mark.object)
                mark.object->SetActive(IsShown(group));
        }
    }
}

} // namespace Brantor::Tools::Poolables
