#include "tools/DissolveController.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy/FeatureMappingManager.h"
#include "anatomy/RegionalManager.h"
#include "engine/MeshCollider.h"
#include "engine/MeshRenderer.h"
#include "tools/GenericToolsManager.h"
#include "tools/Spawner.h"

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

void CutAll(const SceneObject& object, const CutRef& cut) {
    for (const Handle<MeshRenderer>& renderer : object.FindAllInChildren<MeshRenderer>(Inactive::Include))
        renderer->SetCut(cut);
    for (const Handle<MeshCollider>& collider : object.FindAllInChildren<MeshCollider>(Inactive::Include))
        collider->SetCut(cut);
}

} // namespace

Routine DissolveController::Begin() {
    const auto takePartIn = [this] {
        if (_cut)
            Apply();
    };
    RegionalManager::Instance()->OnPartBundleSpawn.Add(*this, takePartIn);
    FeatureMappingManager::Instance()->OnFeatureMapSpawned.Add(
        *this, [takePartIn](const std::string&) { takePartIn(); });
    const Handle<Tools::GenericToolsManager> tools = Tools::GenericToolsManager::s_Instance();
    tools->Find<Tools::Spawner>()->OnArtifactSpawned.Add(
        *this, [this](SceneObject& mark, const std::string& system) { CutAll(mark, CutFor(system)); });
    tools->OnReset.Add(*this, [this] {
        ResetTransform();
        _wholeSystems.clear();
        OnSystemsChosen();
    });
    co_await NextFrame();
}

Routine DissolveController::End() { co_await NextFrame(); }

void DissolveController::Cut(const Vector3& position, const Vector3& normal) {
    Engine::Transform& model = AnatomyModule::Instance()->_ModelHolder->Transform();
    const Vector4 plane(normal, -glm::dot(normal, position));
    _cut = std::make_shared<const Engine::Cut>(Engine::Cut{model, plane * model.WorldMatrix()});
    ShowAgain();
    Apply();
    Tools::GenericToolsManager::s_Instance()->SetToolInUse(ToolsIds::Dissolve);
}

void DissolveController::ResetTransform() {
    ShowAgain();
    if (!std::exchange(_cut, nullptr))
        return;
    Apply();
    Tools::GenericToolsManager::s_Instance()->RemoveToolFromUse(ToolsIds::Dissolve);
}

void DissolveController::ShowAgain() {
    if (!std::exchange(_isVisible, true))
        Tools::GenericToolsManager::s_Instance()->OnToolShown(ToolsIds::Dissolve, true);
}

void DissolveController::SetVisible(bool isVisible) {
    _isVisible = isVisible;
    Apply();
}

void DissolveController::SetSystemSlicable(const std::string& system, bool isSlicable) {
    if (isSlicable)
        _wholeSystems.erase(system);
    else
        _wholeSystems.insert(system);
    Apply();
    OnSystemsChosen();
}

CutRef DissolveController::CutFor(const std::string& system) const {
    return _isVisible && IsSystemSlicable(system) ? _cut : nullptr;
}

void DissolveController::Apply() {
    for (const auto& [id, part] : AnatomyDataManager::Instance()->_SpawnedParts) {
        const CutRef cut = CutFor(part->_PartInfo()._SystemId);
        for (const Handle<SceneObject>& object : {part->_PartObject, part->FeatureMapObject()}) {
            if (object)
                CutAll(*object, cut);
        }
    }
}

} // namespace Brantor::Anatomy
