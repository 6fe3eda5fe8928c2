#include "tools/DissolveController.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy/FeatureMappingManager.h"
#include "anatomy/RegionalManager.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/picking/MeshCollider.h"
#include "multiuser/bus/RoomActions.h"
#include "tools/GenericToolsManager.h"
#include "tools/Spawner.h"
#include "ui/themes/UIInitializationSettings.h"

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

void CutAll(const SceneObject& object, const CutRef& cut) {
    for (const Handle<MeshRenderer>& renderer : object.FindAllInChildren<MeshRenderer>(Inactive::Include))
        renderer->SetCut(cut, object);
    for (const Handle<MeshCollider>& collider : object.FindAllInChildren<MeshCollider>(Inactive::Include))
        collider->SetCut(cut);
}

constexpr Vector3 Up{0, 1, 0};

Engine::Transform& Model() { return AnatomyModule::Instance()->_ModelHolder->Transform(); }

Quaternion WithUpAlong(const Vector3& direction) {
    return LookAlong(direction) * glm::angleAxis(glm::radians(90.0f), Vector3(1, 0, 0));
}

/// One for each system that the menu offers.
std::vector<FunctionDissolvedData> FiltersOf(const DissolveController& cut) {
    std::vector<FunctionDissolvedData> filters;
    for (const FunctionData& system : UIData()._SystemFunctions)
        filters.push_back({system._FunctionID, cut.IsSystemSlicable(system._FunctionID)});
    return filters;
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
    FollowAction(*this, RoomActions::DissolveSystem,
                 [this](const std::string& system, bool isCut) { SetSystemSlicable(system, isCut); });
    co_await NextFrame();
}

Routine DissolveController::End() { co_await NextFrame(); }

void DissolveController::Cut(const Vector3& position, const Vector3& normal) {
    const Engine::Transform& model = Model();
    const Vector3 up = glm::inverse(model.Rotation()) * normal;
    ShowAgain();
    CutAt({model.PointToLocal(position), ToEuler(WithUpAlong(up))});
}

void DissolveController::CutAt(const Plane& inModel) {
    _plane = inModel;
    const Vector3 up = FromEuler(_plane.degrees) * Up;
    _cut = std::make_shared<const Engine::Cut>(
        Engine::Cut{Model(), Vector4(up, -glm::dot(up, _plane.position))});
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
    ShareAction(RoomActions::DissolveSystem, system, isSlicable);
}

DissolveSceneState DissolveController::GetStateForScene() const {
    if (!_IsActive())
        return {._IsVisible = _isVisible};
    return {true, _isVisible, _plane.position, _plane.degrees, FiltersOf(*this)};
}

DissolveSceneStateVR DissolveController::GetStateForSceneVR() const {
    const Engine::Transform& model = Model();
    return {_IsActive(), _isVisible, model.PointToWorld(_plane.position),
            ToEuler(model.Rotation() * FromEuler(_plane.degrees)), FiltersOf(*this)};
}

void DissolveController::LoadDissolveFromSave(const DissolveSceneState& state) {
    ResetTransform();
    ChooseSystems(state._Filters);
    if (!state._IsActive)
        return;
    _isVisible = state._IsVisible;
    CutAt({state._StartPos, state._EndPos});
}

void DissolveController::LoadDissolveFromSave(const DissolveSceneStateVR& state) {
    const Engine::Transform& model = Model();
    LoadDissolveFromSave(DissolveSceneState{
        state._IsActive, state._IsVisible, model.PointToLocal(state._PlanePosition),
        ToEuler(glm::inverse(model.Rotation()) * FromEuler(state._PlaneRotation)), state._Filters});
}

void DissolveController::ChooseSystems(const std::vector<FunctionDissolvedData>& filters) {
    _wholeSystems.clear();
    for (const FunctionDissolvedData& filter : filters) {
        if (!filter._IsDissolved)
            _wholeSystems.insert(filter._FunctionId);
    }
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
