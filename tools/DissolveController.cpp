#include "tools/DissolveController.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy/CutObject.h"
#include "anatomy/FeatureMappingManager.h"
#include "anatomy/RegionalManager.h"
#include "anatomy/SavedPart.h"
#include "core/util/Gliding.h"
#include "engine/drawing/MeshRenderer.h"
#include "interaction/camera/ModelView.h"
#include "multiuser/bus/RoomActions.h"
#include "tools/GenericToolsManager.h"
#include "tools/Spawner.h"
#include "ui/themes/UIInitializationSettings.h"

#include <limits>

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

constexpr Vector3 Up{0, 1, 0};

Quaternion WithUpAlong(const Vector3& direction) {
    return LookAlong(direction) * glm::angleAxis(glm::radians(90.0f), Vector3(1, 0, 0));
}

/// What shows a part: itself, with the cut that it has without the user's, and the model of its regions.
template <class Use> void ForEachPart(const Use& use) {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    if (!data)
        return;
    for (const auto& [id, part] : data->_SpawnedParts) {
        if (part->_PartObject)
            use(*part->_PartObject, *part, part->OwnCut());
        if (part->FeatureMapObject())
            use(*part->FeatureMapObject(), *part, CutRef());
    }
}

/// Either may be none.
CutRef Both(const CutRef& own, const CutRef& cut) {
    return own && cut ? std::make_shared<const Engine::Cut>(Engine::Cut{own->space, own->plane, cut})
           : own      ? own
                      : cut;
}

/// One for each system that the menu offers.
std::vector<FunctionDissolvedData> FiltersOf(const DissolveController& cut) {
    std::vector<FunctionDissolvedData> filters;
    for (const FunctionData& system : UIData()._SystemFunctions)
        filters.push_back({system._FunctionID, cut.IsSystemSlicable(system._FunctionID)});
    return filters;
}

/// Which share of these parts the user's cuts leave, of what lies in this space of the model. Nothing for no
/// parts there.
std::optional<float> ShareLeft(const std::vector<std::string>& ids, const Vector3& middle,
                               const Vector3& halfSize) {
    const Matrix4 toModel = glm::inverse(AnatomyDataManager::Instance()->_ModelHolder()->WorldMatrix());
    int all = 0, left = 0;
    for (const std::string& id : ids) {
        const Handle<PartState> part = AnatomyDataManager::Instance()->GetPartState(id);
        const Handle<SceneObject> object = part ? part->ShownObject() : nullptr;
        const Handle<MeshRenderer> shown = object ? object->FindInChildren<MeshRenderer>() : nullptr;
        if (!shown || !object->IsActive())
            continue;
        Outlines outlines;
        outlines.Add(shown->Object());
        const CutRef own = part->OwnCut();
        // One that was searched for may still be before the user's eyes.
        const Engine::Transform& place = object->Transform();
        const Vector3 home = place.Parent()->PointToWorld(part->_PartStateData()->_LocalPositon),
                      way = home - place.Position();
        for (const std::vector<Vector3>& points : outlines.Points()) {
            for (const Vector3& point : points) {
                const Vector3 atHome = point + way;
                const Vector3 aside = glm::abs(Vector3(toModel * Vector4(atHome, 1)) - middle);
                if (glm::any(glm::greaterThan(aside, halfSize)) || (own && !own->Leaves(point)))
                    continue;
                ++all;
                left += !shown->Cut() || shown->Cut()->Leaves(atHome);
            }
        }
    }
    return all > 0 ? std::optional(float(left) / float(all)) : std::nullopt;
}

/// Whether less than this share of them is left. Some go on beyond the picture of a view, so what that is
/// about counts.
bool AreCutAway(const std::vector<std::string>& ids, float least) {
    std::optional<float> left;
    if (const std::optional<ShownThing>& view = ModelView::Instance()->Thing())
        left = ShareLeft(ids, view->middle, view->halfSize);
    if (!left)
        left = ShareLeft(ids, Vector3(0), Vector3(std::numeric_limits<float>::max()));
    return left && *left < least;
}

} // namespace

void DissolveController::OnStarted() {
    const auto takePartIn = [this] {
        if (_cut)
            Apply();
    };
    RegionalManager::Instance()->OnPartBundleSpawn.Add(*this, takePartIn);
    FeatureMappingManager::Instance()->OnFeatureMapSpawned.Add(
        *this, [takePartIn](const std::string&) { takePartIn(); });
    const Handle<Tools::GenericToolsManager> tools = Tools::GenericToolsManager::s_Instance();
    tools->Find<Tools::Spawner>()->OnArtifactSpawned.Add(
        *this, [this](SceneObject& mark, const PartState& part) {
            if (Concerns(part))
                CutObject(mark, CutFor(part, *mark.Transform().Parent()));
        });
    AnatomyDataManager::Instance()->OnPartPulled.Add(*this,
                                                     [this](const PartState& part) { FollowPulled(part); });
    tools->OnReset.Add(*this, [this] {
        ResetTransform();
        _wholeSystems.clear();
        OnSystemsChosen();
    });
    const Handle<DissolveController> body = tools->Find<DissolveController>();
    if (body == this) {
        using Mode = RegionalManager::RegionalMode;
        RegionalManager::Instance()->OnChosenShown.Add(
            *this, [this](const auto& ids, Mode mode, bool isView) {
                constexpr float NextToNothing = 0.02f, All = 1;
                const bool isLikePicture = isView && mode == Mode::NewOnSysystems;
                EndWithout(ids, isLikePicture ? All : NextToNothing);
            });
        return FollowAction(
            *this, RoomActions::DissolveSystem,
            [this](const std::string& system, bool isCut) { SetSystemSlicable(system, isCut); });
    }
    body->OnSystemsChosen.Add(*this, takePartIn);
    tools->OnToolShown.Add(*this, [takePartIn](ToolsIds tool, bool) {
        if (tool == ToolsIds::Dissolve)
            takePartIn();
    });
}

void DissolveController::OnDestroyed() {
    if (_systems)
        SetSystems({});
}

const DissolveController& DissolveController::Body() const {
    if (const Handle<Tools::GenericToolsManager> tools = Tools::GenericToolsManager::s_Instance();
        tools && !_body)
        _body = tools->Find<DissolveController>();
    return _body ? *_body : *this;
}

Engine::Transform& DissolveController::Space() const {
    return _space ? *_space : AnatomyModule::Instance()->_ModelHolder->Transform();
}

void DissolveController::SetSystems(std::set<std::string> systems) {
    _systems = std::move(systems);
    if (!_cut)
        return;
    ForEachPart([this](SceneObject& object, const PartState& part, const CutRef& own) {
        const Handle<MeshRenderer> shown = object.FindInChildren<MeshRenderer>(Inactive::Include);
        const CutRef cut = shown ? shown->Cut() : nullptr;
        const bool isCutHere = cut && (cut == _cut || cut->second == _cut || _pulled.contains(part._Id()));
        if (!Concerns(part) && isCutHere) // else another one has, since
            CutObject(object, own);
    });
    Apply();
}

void DissolveController::Cut(const Vector3& position, const Vector3& normal) {
    const Engine::Transform& space = Space();
    Gliding::End(space);
    const Vector3 up = glm::inverse(space.Rotation()) * normal;
    Cut({space.PointToLocal(position), ToEuler(WithUpAlong(up))});
}

void DissolveController::Cut(const Vector3& position, const Quaternion& rotation) {
    const Engine::Transform& space = Space();
    Cut({space.PointToLocal(position), ToEuler(glm::inverse(space.Rotation()) * rotation)});
}

void DissolveController::Cut(const Plane& inSpace) {
    ShowAgain();
    CutAt(inSpace);
}

void DissolveController::CutAt(const Plane& inSpace) {
    _plane = inSpace;
    _isAside = false;
    const Vector3 up = FromEuler(_plane.degrees) * Up;
    _cut = std::make_shared<const Engine::Cut>(
        Engine::Cut{Space(), Vector4(up, -glm::dot(up, _plane.position))});
    Apply();
    Tools::GenericToolsManager::s_Instance()->SetToolInUse(ToolsIds::Dissolve);
}

void DissolveController::PutAside() {
    if (!std::exchange(_isAside, true) && _cut)
        Apply();
}

void DissolveController::BringBack() {
    if (std::exchange(_isAside, false) && _cut)
        Apply();
}

void DissolveController::ResetTransform() {
    _isAside = false;
    ShowAgain();
    _pulled.clear();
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
    const Engine::Transform& model = Space();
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
    const Engine::Transform& model = Space();
    LoadDissolveFromSave(DissolveSceneState{
        state._IsActive, state._IsVisible, model.PointToLocal(state._PlanePosition),
        ToEuler(glm::inverse(model.Rotation()) * FromEuler(state._PlaneRotation)), state._Filters});
}

std::string DissolveController::PulledParts() const {
    std::string parts;
    for (const auto& [id, cut] : _pulled)
        parts += SavedPart{id, false, cut}.ToText() + ";";
    return parts;
}

void DissolveController::KeepPulled(const std::string& parts) {
    _pulled.clear();
    for (const SavedPart& part : SavedPart::ReadAll(parts)) {
        if (part.cut)
            _pulled[part.id] = *part.cut;
    }
    Apply();
}

void DissolveController::ChooseSystems(const std::vector<FunctionDissolvedData>& filters) {
    _wholeSystems.clear();
    for (const FunctionDissolvedData& filter : filters) {
        if (!filter._IsDissolved)
            _wholeSystems.insert(filter._FunctionId);
    }
    OnSystemsChosen();
}

void DissolveController::FollowPulled(const PartState& part) {
    if (!_cut || !Concerns(part))
        return;
    if (part.IsAtHome())
        _pulled.erase(part._Id());
    else if (part._PartObject)
        _pulled[part._Id()] = _cut->InWorld() * part._PartObject->Transform().WorldMatrix();
    Apply();
}

CutRef DissolveController::CutFor(const PartState& part, Engine::Transform& shown) const {
    if (!_cut || !Body()._isVisible || _isAside || !IsSystemSlicable(part._PartInfo()._SystemId))
        return nullptr;
    if (part.IsAtHome())
        return _cut;
    const auto pulled = _pulled.find(part._Id());
    return pulled == _pulled.end() ? nullptr
                                   : std::make_shared<const Engine::Cut>(Engine::Cut{shown, pulled->second});
}

void DissolveController::EndWithout(const std::vector<std::string>& chosen, float least) {
    if (_cut && NetworkManager::Instance()->CheckNet() && AreCutAway(chosen, least))
        Tools::GenericToolsManager::s_Instance()->ClearTool(ToolsIds::Dissolve);
}

void DissolveController::Apply() {
    ForEachPart([this](SceneObject& object, const PartState& part, const CutRef& own) {
        if (Concerns(part))
            CutObject(object, Both(own, CutFor(part, object.Transform())));
    });
}

} // namespace Brantor::Anatomy
