#include "tools/Explode.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy/FeatureMappingManager.h"
#include "anatomy/RegionalManager.h"
#include "core/Session.h"
#include "core/util/Gliding.h"
#include "core/util/LerpFunctions.h"
#include "engine/drawing/MeshRenderer.h"
#include "multiuser/bus/RoomActions.h"
#include "tools/GenericToolsManager.h"

#include <algorithm>
#include <cmath>

using namespace Engine;
using Brantor::Anatomy::AnatomyDataManager;
using Brantor::Anatomy::AnatomyModule;
using Brantor::Anatomy::FeatureMappingManager;
using Brantor::Anatomy::ModelModes;

namespace Brantor::Tools {

namespace {

/// Zero for what has no length.
Vector3 DirectionOf(const Vector3& way) {
    const float length = glm::length(way);
    return length > 0.00001f ? way / length : Vector3(0);
}

struct Shown {
    Vector3 middle{0}; // of the parts' places, in the world
    float reach = 0;   // their mean distance from there, in the model's own measure
    Box box;           // in the world
};

/// What can't be seen doesn't count, so that a saved scene, which leaves it out, spreads in the same way.
Shown MeasureShown(const AnatomyDataManager& data) {
    Shown shown;
    std::vector<Vector3> places;
    for (const auto& [id, part] : data._SpawnedParts) {
        if (!part->ShownObject()->IsActive())
            continue;
        places.push_back(part->_PartObject->Transform().Position());
        shown.box.Add(BoundsOf(*part->_PartObject));
    }
    const float count = float(std::max<std::size_t>(places.size(), 1));
    for (const Vector3& place : places)
        shown.middle += place / count;
    for (const Vector3& place : places)
        shown.reach += glm::distance(data._ModelHolder()->PointToLocal(place),
                                     data._ModelHolder()->PointToLocal(shown.middle)) /
                       count;
    return shown;
}

} // namespace

const ExplodeSettings& Explode::ExplodeSettings() const {
    return GenericToolsManager::s_Instance()->ToolsStartSettings().ExplodeSettings;
}

Routine Explode::Begin() {
    const Handle<RegionalManager> regional = RegionalManager::Instance();
    const auto takePartIn = [this, regional] {
        if (_isExplosionToolEnabled && !regional->IsSpawning())
            Spread(true);
    };
    regional->OnPartBundleSpawn.Add(*this, takePartIn);
    regional->OnViewOpens.Add(*this, [this, regional](RegionalManager::Gender) {
        if (regional->IsMergeOn())
            return;
        _glide.Stop();
        MoveParts(0); // the picture is chosen for the view as it is by itself
    });
    FeatureMappingManager::Instance()->OnFeatureMapSpawned.Add(
        *this, [takePartIn](const std::string&) { takePartIn(); });
    AnatomyModule::Instance()->_OnModeChange.Add(*this, [this](ModelModes mode) {
        if (mode != ModelModes::Model)
            ResetExplosion();
    });
    GenericToolsManager::s_Instance()->OnReset.Add(*this, [this] {
        _glide.Stop();
        MoveParts(0);
        ResetExplosion();
    });
    FollowAction(*this, RoomActions::Explode, [this](bool status) {
        UpdateExplosionStatus(status);
        OnSwitchedByRoom(status);
    });
    FollowAction(*this, RoomActions::ExplodeLevel,
                 [this](float level) { UpdateExplosionLevelFromUI(level); });
    co_await NextFrame();
}

Routine Explode::End() {
    StopRoutines();
    ShowFrom(0);
    co_await NextFrame();
}

void Explode::UpdateExplosionStatus(bool status) {
    Spread(status);
    ShareAction(RoomActions::Explode, status);
}

void Explode::Spread(bool status) {
    _isExplosionToolEnabled = status;
    _glide.Stop();
    _glide = Start(GatherAndSpread());
}

void Explode::UpdateExplosionLevelFromUI(float level) {
    SetLevel(level);
    if (_isExplosionToolEnabled) {
        _glide.Stop();
        _glide = Start(_parts.empty() ? GatherAndSpread() : GlideTo(_level));
    }
    ShareAction(RoomActions::ExplodeLevel, _level);
}

void Explode::UpdateExplosionFromSave(float level) {
    ResetExplosion();
    SetLevel(level);
    Spread(_level > 0);
}

void Explode::SetLevel(float level) {
    const Tools::ExplodeSettings& settings = ExplodeSettings();
    const float steps = std::round((level - settings.MinValue) / settings.ValueStep());
    _level =
        std::clamp(settings.MinValue + steps * settings.ValueStep(), settings.MinValue, settings.MaxValue);
    OnLevelChanged(_level);
}

void Explode::ResetExplosion() {
    _glide.Stop();
    _parts.clear();
    ShowFrom(0);
    _isExplosionToolEnabled = false;
    SetLevel(ExplodeSettings().MinValue);
}

Routine Explode::GatherAndSpread() {
    co_await GlideTo(0);
    TakeParts();
    co_await GlideTo(_level);
}

void Explode::Arrive() {
    _glide.Stop();
    MoveParts(0);
    TakeParts();
    if (_isExplosionToolEnabled)
        MoveParts(_level);
}

void Explode::TakeParts() {
    _parts.clear(); // while it is off, others may move them
    if (!_isExplosionToolEnabled)
        return;
    Gliding::EndAll();
    PopulateParts();
}

Routine Explode::GlideTo(float level) {
    if (_parts.empty() || _spread == level)
        co_return;
    const Gliding gliding(AnatomyModule::Instance()->_ModelHolder->Transform(), [this] { Arrive(); });
    // Fast at first and slow at the end.
    co_await LerpFunctions::LerpFloat(0, 1, ExplodeSettings().Speed,
                                      [this, from = _spread, level](float share) {
                                          MoveParts(from + (level - from) * LerpFunctions::Slowing(share));
                                      });
}

/// All that was in the picture stays there.
void Explode::ShowFrom(float spread) {
    _spread = spread;
    const Handle<Camera> camera = Session::Current().PlayerCamera();
    if (!camera)
        return;
    const Vector2 screen = camera->PixelSize();
    const auto height = [&](float way) {
        return std::max(_size.y + 2 * way, (_size.x + 2 * way) * screen.y / screen.x);
    };
    camera->SetWidened(spread > 0 ? height(spread * _furthestInWorld) / height(0) : 1);
}

void Explode::MoveParts(float spread) {
    ShowFrom(spread);
    for (const SpreadPart& part : _parts) {
        if (part.transform)
            part.transform->SetLocalPosition(part.startLocalPosition + part.direction * spread * _furthest);
    }
}

void Explode::PopulateParts() {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    const Shown shown = MeasureShown(*data);
    // Twice as wide, whatever its size: a hand stays in the picture as far as a whole body does.
    _furthest = std::min(ExplodeSettings().MaxDistance, shown.reach);
    const Engine::Transform& holder = *data->_ModelHolder();
    _furthestInWorld = glm::distance(holder.PointToWorld({0, _furthest, 0}), holder.Position());
    _size = shown.box.IsEmpty() ? Vector2(1) : Vector2(shown.box.Size());
    for (const auto& [id, part] : data->_SpawnedParts) {
        Engine::Transform& transform = part->_PartObject->Transform();
        const Vector3 place = transform.LocalPosition();
        const Vector3 center = part->GetSubSystemObject()->Transform().PointToLocal(shown.middle);
        const Vector3 direction = DirectionOf(DirectionOf(place - center) + DirectionOf(place));
        _parts.push_back({transform, place, direction});
        if (const Handle<SceneObject> map = part->FeatureMapObject()) // in the part's place
            _parts.push_back({map->Transform(), map->Transform().LocalPosition(), direction});
    }
}

} // namespace Brantor::Tools
