#include "tools/Explode.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy/FeatureMappingManager.h"
#include "anatomy/RegionalManager.h"
#include "core/Session.h"
#include "core/util/Gliding.h"
#include "core/util/LerpFunctions.h"
#include "engine/drawing/MeshRenderer.h"
#include "interaction/camera/ModelView.h"
#include "multiuser/bus/RoomActions.h"
#include "tools/GenericToolsManager.h"

#include <glm/gtc/matrix_transform.hpp>

#include <algorithm>
#include <cmath>
#include <map>

using namespace Engine;
using Brantor::Anatomy::AnatomyDataManager;
using Brantor::Anatomy::AnatomyModule;
using Brantor::Anatomy::FeatureMappingManager;
using Brantor::Anatomy::ModelModes;
using Brantor::Anatomy::PartInfo;
using Brantor::Anatomy::PartState;

namespace Brantor::Tools {

namespace {

/// Zero for what has no length.
Vector3 DirectionOf(const Vector3& way) {
    const float length = glm::length(way);
    return length > 0.00001f ? way / length : Vector3(0);
}

/// The place of its subsystem's holder in the body, from which its system may stand apart.
Vector3 HolderInBody(const PartInfo& part) {
    return AnatomyModule::_ModelOffset +
           AnatomyDataManager::Instance()->_subSystemInfos.Find(part._SubSystemId)->_LocalPosition;
}

/// All parts count where they belong, whatever hands have pulled out.
Explode::Seen Measure(const AnatomyDataManager& data, bool alsoHidden) {
    Explode::Seen seen{.parts = std::int32_t(data._SpawnedParts.Size())};
    std::vector<Vector3> places;
    Box box;
    for (const auto& [id, part] : data._SpawnedParts) {
        if (!alsoHidden && !part->ShownObject()->IsActive())
            continue;
        const PartInfo& info = part->_PartInfo();
        places.push_back(HolderInBody(info) + info._LocalPosition);
        const Handle<MeshRenderer> renderer = part->_PartObject->Get<MeshRenderer>();
        if (!renderer || !renderer->Mesh())
            continue;
        const Matrix4 inBody =
            glm::translate(Matrix4(1), places.back()) * glm::mat4_cast(FromEuler(info._LocalRotation));
        const MeshPlace place = renderer->Place();
        box.Add(BoundsOf(place.extent, inBody * glm::inverse(part->_PartObject->Transform().WorldMatrix()) *
                                           place.toWorld));
    }
    const float count = float(std::max<std::size_t>(places.size(), 1));
    for (const Vector3& place : places)
        seen.middle += place / count;
    for (const Vector3& place : places)
        seen.reach += glm::distance(place, seen.middle) / count;
    if (!box.IsEmpty())
        seen.size = box.Size();
    return seen;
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
    AnatomyDataManager::Instance()->OnPartBundleDespawn.Add(*this, takePartIn);
    regional->OnViewOpens.Add(*this, [this, regional](RegionalManager::Gender) {
        if (regional->IsMergeOn())
            return;
        _glide.Stop();
        MoveParts(0); // the picture is chosen for the view as it is by itself
        Widen(1);
    });
    FeatureMappingManager::Instance()->OnFeatureMapSpawned.Add(
        *this, [takePartIn](const std::string&) { takePartIn(); });
    AnatomyModule::Instance()->OnModeLeaves.Add(*this, [this](ModelModes mode) {
        if (mode != ModelModes::Model)
            return;
        MoveParts(0);
        ResetExplosion();
        OnSwitched(false);
    });
    GenericToolsManager::s_Instance()->OnReset.Add(*this, [this] {
        MoveParts(0);
        ResetExplosion();
    });
    FollowAction(
        *this, RoomActions::Explode,
        [this](bool status, const auto& middle, const auto& size, const auto& reach, const auto& parts) {
            _before.reset();
            if (middle && size && reach && parts && IsFinite(*middle) && IsFinite(*size) && *reach >= 0)
                _before = Seen{*middle, *size, *reach, *parts};
            Spread(status);
            OnSwitched(status);
        });
    FollowAction(*this, RoomActions::ExplodeLevel,
                 [this](float level) { UpdateExplosionLevelFromUI(level); });
    co_await NextFrame();
}

Routine Explode::End() {
    StopRoutines();
    Widen(1);
    co_await NextFrame();
}

void Explode::UpdateExplosionStatus(bool status) {
    _before.reset();
    Spread(status);
    if (_before)
        ShareAction(RoomActions::Explode, status, _before->middle, _before->size, _before->reach,
                    _before->parts);
    else
        ShareAction(RoomActions::Explode, status, {}, {}, {}, {});
}

void Explode::Spread(bool status) {
    _isExplosionToolEnabled = status;
    _glide.Stop();
    if (status)
        TakeParts();
    _glide = Start(Glide());
}

void Explode::UpdateExplosionLevelFromUI(float level) {
    SetLevel(level);
    if (_isExplosionToolEnabled) {
        _glide.Stop();
        _glide = Start(Glide());
    }
    ShareAction(RoomActions::ExplodeLevel, _level);
}

void Explode::UpdateExplosionFromSave(float level) {
    ResetExplosion();
    SetLevel(level);
    _before.reset();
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
    Widen(1);
    _isExplosionToolEnabled = false;
    SetLevel(ExplodeSettings().MinValue);
}

Routine Explode::Glide() {
    const Gliding gliding(AnatomyModule::Instance()->_ModelHolder->Transform(), [this] {
        _glide.Stop();
        Settle();
    });
    for (SpreadPart& part : _parts) {
        if (part.part)
            part.from = part.part->Spread();
    }
    const Handle<Camera> camera = Session::Current().PlayerCamera();
    // Fast at first and slow at the end.
    co_await LerpFunctions::LerpFloat(
        0, 1, ExplodeSettings().Speed,
        [this, from = camera ? camera->Widened() : 1, to = WidenedAt(Target())](float share) {
            const float way = LerpFunctions::Slowing(share);
            for (const SpreadPart& part : _parts)
                part.Move(glm::mix(part.from, part.way * Target(), way));
            Widen(std::lerp(from, to, way));
        });
    Settle();
}

void Explode::Settle() {
    MoveParts(Target());
    Widen(WidenedAt(Target()));
    Anatomy::ModelView::Instance()->FollowSpread();
    if (!_isExplosionToolEnabled)
        _parts.clear(); // others may move them now
}

void Explode::TakeParts() {
    Gliding::EndAll();
    std::map<const PartState*, Vector3> spread;
    for (const SpreadPart& part : _parts) {
        if (part.part)
            spread.emplace(part.part.Get(), part.part->Spread());
    }
    MoveParts(0);
    PopulateParts();
    for (const SpreadPart& part : _parts) {
        if (const auto before = spread.find(part.part.Get()); before != spread.end())
            part.Move(before->second);
    }
}

/// As much as keeps in the picture all that was there.
float Explode::WidenedAt(float level) const {
    const Handle<Camera> camera = Session::Current().PlayerCamera();
    if (!camera || level <= 0 || _parts.empty())
        return 1;
    const Vector2 screen = camera->PixelSize();
    const Vector2 size(std::max(_around.size.x, _around.size.z), _around.size.y); // from any side
    const auto height = [&](float way) {
        return std::max(size.y + 2 * way, (size.x + 2 * way) * screen.y / screen.x);
    };
    return height(0) > 0 ? height(level * FurthestWay()) / height(0) : 1;
}

void Explode::Widen(float widened) {
    if (const Handle<Camera> camera = Session::Current().PlayerCamera())
        camera->SetWidened(widened);
}

void Explode::MoveParts(float level) {
    for (const SpreadPart& part : _parts)
        part.Move(part.way * level);
}

/// A hand keeps what it holds.
void Explode::SpreadPart::Move(const Vector3& spread) const {
    if (!part)
        return;
    part->SetSpread(spread);
    for (const Handle<SceneObject>& object : {part->_PartObject, part->FeatureMapObject()}) {
        if (object && object->Transform().Parent() == holder.Get())
            object->Transform().SetLocalPosition(part->_PartStateData()->_LocalPositon + spread);
    }
}

/// Twice as wide, whatever its size: a hand stays in the picture as far as a whole body does.
float Explode::FurthestWay() const { return std::min(ExplodeSettings().MaxDistance, _around.reach); }

void Explode::PopulateParts() {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    // What can't be seen doesn't count, so that a saved scene, which leaves it out, spreads in the same way.
    // With other parts than then, all count: who has hidden some before these came, and who only afterwards,
    // see the same.
    if (!_before)
        _before = Measure(*data, false);
    const bool areSame = _before->parts == std::int32_t(data->_SpawnedParts.Size());
    _around = areSame ? *_before : Measure(*data, true);
    _parts.clear();
    const float furthest = FurthestWay();
    for (const auto& [id, part] : data->_SpawnedParts) {
        const PartInfo& info = part->_PartInfo();
        const Vector3 place = info._LocalPosition, center = _around.middle - HolderInBody(info);
        const Vector3 way = DirectionOf(DirectionOf(place - center) + DirectionOf(place)) * furthest;
        _parts.push_back({part, part->GetSubSystemObject()->Transform(), way});
    }
}

} // namespace Brantor::Tools
