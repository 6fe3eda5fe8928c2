/*
 * Compares lists of parts with the box or the eye of a view, and tells which parts are there and
 * visible. The box tests use stored places in the body, so they don't need spawned objects, while
 * `ShareSeen` casts rays and counts active objects only. `OrderOf` fills in parts by the box test
 * when a scene brings no looks of its own.
 */
#include "interaction/camera/PartsLookedAt.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/picking/Picking.h"

#include <algorithm>
#include <utility>

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

/// By its place in the body, as its systems may stand apart.
bool IsWithin(const ShownThing& thing, const PartInfo& part, float times = 1) {
    const Vector3 middle =
        AnatomyModule::_ModelOffset + part._LocalPosition +
        AnatomyDataManager::Instance()->_subSystemInfos.Find(part._SubSystemId)->_LocalPosition;
    // Strictly inside on all three axes; 2 for `times` doubles the box around the same middle.
    return glm::all(glm::lessThan(glm::abs(middle - thing.middle), times * thing.halfSize));
}

} // namespace

bool AreWithin(const ShownThing& thing, const LookOrder::Ids& partIds) {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    const auto within = std::ranges::count_if(partIds, [&](const std::string& id) {
        const PartInfo* part = data->_partInfos.Find(id);
        return part && IsWithin(thing, *part);
    });
    // An unknown id counts as outside: 2 of 4 are enough, 2 of 5 are not. An empty list passes
    // with 0 >= 0.
    return 2 * std::size_t(within) >= partIds.size();
}

bool AreAllBeside(const ShownThing& thing, const LookOrder::Ids& partIds) {
    constexpr float Beside = 2; // as far as it reaches itself
    return std::ranges::all_of(partIds, [&](const std::string& id) {
        const PartInfo* part = AnatomyDataManager::Instance()->_partInfos.Find(id);
        // Unknown ids are passed over here, so a list without a known one gives true.
        return !part || IsWithin(thing, *part, Beside);
    });
}

float ShareSeen(const LookOrder::Ids& partIds, const Vector3& eye, const Vector3& forward, float nearest) {
    constexpr std::size_t Enough = 300;
    std::vector<Handle<SceneObject>> parts;
    Outlines outlines;
    for (const std::string& id : partIds) {
        const Handle<SceneObject> part = AnatomyDataManager::Instance()->ShownObject(id);
        if (part && part->IsActive()) {
            parts.push_back(part);
            outlines.Add(*part);
        }
    }
    std::vector<Vector3> points;
    for (const std::vector<Vector3>& ofPart : outlines.Points())
        points.insert(points.end(), ofPart.begin(), ofPart.end());
    const Handle<Picking> picking = Runtime::Current().Single<Picking>();
    std::size_t rays = 0, seen = 0;
    // 1000 points give a step of 1000 / 300 + 1 = 4, so 250 rays. There are never more than 300.
    for (std::size_t i = 0; i < points.size(); i += points.size() / Enough + 1, ++rays) {
        const Vector3 way = points[i] - eye;
        // Starts where the ray crosses the plane `nearest` before the eye: for a point 2 ahead and
        // 0.1 as nearest, after 0.05 of the way. This needs a `forward` of length 1 and points
        // before the eye.
        const auto hit = picking->Cast({eye + way * (nearest / glm::dot(way, forward)), glm::normalize(way)},
                                       Picking::AllLayers, Picking::Endless, &MeshRenderer::IsFaded);
        // A hit on another one of these parts counts too, so they don't take the view from each
        // other.
        seen += hit && std::ranges::any_of(parts, [&](const Handle<SceneObject>& part) {
                    return hit->collider->Transform().IsWithin(part->Transform());
                });
    }
    return rays == 0 ? 0 : float(seen) / float(rays);
}

LookOrder OrderOf(const LookedAt& lookedAt) {
    if (!lookedAt.looks.empty())
        return LookOrder(lookedAt.looks);
    std::vector<Look> looks;
    if (lookedAt.shown)
        looks.push_back({lookedAt.shown, {}});
    if (lookedAt.focused) {
        Look& look = looks.emplace_back(lookedAt.focused);
        // The shown thing gets no parts, the focused one gets all whose stored place is in its
        // box.
        for (const auto& [id, part] : AnatomyDataManager::Instance()->_partInfos) {
            if (IsWithin(*look.thing, part))
                look.parts.push_back(id);
        }
    }
    return LookOrder(std::move(looks));
}

bool IsThere(const std::string& id) {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    const PartInfo* part = data->_partInfos.Find(id);
    return part && (data->IsShown(id) || data->IsShown(part->_OppositeGenderId));
}

bool IsSystemShown(const std::string& id) {
    return AnatomyDataManager::Instance()->GetPartState(id)->GetSubSystemObject()->IsActive();
}

LookOrder::Ids SeenParts() {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    LookOrder::Ids seen = data->ShownParts();
    std::erase_if(seen, [&](const std::string& id) {
        return data->GetPartState(id)->_PartStateData()->_IsHidden || !IsSystemShown(id);
    });
    return seen;
}

} // namespace Brantor::Anatomy
