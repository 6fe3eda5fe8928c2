#include "engine/picking/Picking.h"

#include "engine/Prefetch.h"
#include "engine/Runtime.h"
#include "engine/drawing/MeshRenderer.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

namespace Engine {

namespace {

Box Transformed(const Box& box, const Matrix4& matrix) {
    const Vector3 half = box.HalfSize(), center(matrix * Vector4(box.Center(), 1));
    const Vector3 reach = glm::abs(Vector3(matrix[0])) * half.x + glm::abs(Vector3(matrix[1])) * half.y +
                          glm::abs(Vector3(matrix[2])) * half.z;
    return {center - reach, center + reach};
}

bool HasVolume(const Matrix4& world) {
    const float volume = glm::determinant(world);
    return volume != 0 && std::isfinite(volume);
}

/// Where parts reach into each other, the smaller one's face is seen.
constexpr float LargerBehind = 0.001f;

/// The part of a ray, by distances, that a cut leaves.
struct Left {
    float from, to;
    Vector3 face{0}; // where it begins in a cut: out of that
};

Left WhatIsLeft(const Ray& ray, float furthest, const CutRef& cut) {
    Left left{0, furthest};
    for (const Cut* at = cut.get(); at; at = at->second.get()) {
        const Vector4 plane = at->InWorld();
        const float begin = glm::dot(plane, Vector4(ray.origin, 1));
        const float gain = glm::dot(Vector3(plane), ray.direction);
        if (gain == 0 && begin < 0)
            left.to = 0;
        else if (gain < 0)
            left.to = std::min(left.to, -begin / gain);
        else if (gain > 0 && -begin / gain > left.from)
            left = {-begin / gain, left.to, -Vector3(plane)};
    }
    return left;
}

} // namespace

void Picking::Add(MeshCollider& collider) {
    _colliders.push_back(&collider);
    Forget();
}

void Picking::Remove(MeshCollider& collider) {
    std::erase(_colliders, &collider);
    Forget();
}

/// Takes in what has moved. False when it needs a new tree.
bool Picking::Follow() {
    constexpr std::size_t Ahead = 8;
    bool hasMoved = false;
    for (std::size_t i = 0; i < _places.size(); ++i) {
        Prefetch(_places[std::min(i + Ahead, _places.size() - 1)].transform);
        Place& place = _places[i];
        const Matrix4& world = place.transform->WorldMatrix();
        if (world == place.world)
            continue;
        if (HasVolume(world) != HasVolume(place.world))
            return false;
        place.world = world;
        if (place.placed == Nowhere)
            continue;
        Placed& placed = _placed[place.placed];
        placed.toLocal = glm::inverse(world);
        _boxes[place.placed] = Transformed(placed.bounds, world);
        hasMoved = true;
    }
    return !hasMoved || _tree.Follow(_boxes);
}

void Picking::Refresh() {
    const std::uint64_t changes = Runtime::Current().Scene().VisibleChanges();
    const bool mayHaveMoved = std::exchange(_seenChanges, changes) != changes;
    if (!_isStale && (!mayHaveMoved || Follow()))
        return;
    _isStale = false;
    _places.clear();
    std::vector<Placed> placed;
    std::vector<Box> boxes;
    std::vector<std::size_t> places;
    placed.reserve(_colliders.size());
    boxes.reserve(_colliders.size());
    for (MeshCollider* collider : _colliders) {
        const Matrix4& world = collider->Transform().WorldMatrix();
        _places.push_back({&collider->Transform(), world, Nowhere});
        const TriangleTree* triangles = collider->Tree().get();
        if (!triangles || triangles->Bounds().IsEmpty() || !HasVolume(world))
            continue; // nothing there, or scaled away
        placed.push_back({collider, triangles, glm::inverse(world), triangles->Bounds()});
        boxes.push_back(Transformed(triangles->Bounds(), world));
        places.push_back(_places.size() - 1);
    }
    _tree = BoxTree(boxes, 2); // quicker to make than with one, and as quick to search
    _placed.clear();
    _boxes.clear();
    for (const std::uint32_t item : _tree.Order()) {
        _places[places[item]].placed = _placed.size();
        _placed.push_back(placed[item]);
        _boxes.push_back(boxes[item]);
    }
}

std::optional<PickHit> Picking::Cast(const Ray& ray, std::uint32_t layers, float furthest,
                                     Look isSeenThrough) {
    Refresh();
    const float length = glm::length(ray.direction);
    if (!(length > 0) || !std::isfinite(length))
        return std::nullopt;
    const Vector3 direction = ray.direction / length;
    const std::optional<float> skipped = _tree.Reach({ray.origin, direction});
    if (!skipped)
        return std::nullopt;
    const Ray near{ray.origin + direction * *skipped, direction};
    furthest -= *skipped;
    const float most = furthest;
    std::optional<PickHit> nearest;
    _tree.Walk(near, furthest, [&](std::uint32_t place) {
        const Placed& placed = _placed[place];
        const Ray before{Vector3(placed.toLocal * Vector4(near.origin, 1)),
                         Vector3(placed.toLocal * Vector4(near.direction, 0))};
        if (!BoxTree::Meets(before, placed.bounds, furthest)) // only the upright box around it
            return;
        if (!placed.collider->IsAlive() || (layers >> placed.collider->Object().Layer() & 1) == 0)
            return;
        const Handle<MeshRenderer> look =
            isSeenThrough ? placed.collider->Object().Get<MeshRenderer>() : nullptr;
        if (look && (*look.*isSeenThrough)())
            return;
        const CutRef& cut = placed.collider->Cut();
        const auto [from, to, face] = WhatIsLeft(near, cut ? most : furthest, cut);
        const Ray local{from > 0 ? before.At(from) : before.origin, before.direction};
        auto hit = from < to ? placed.collider->Cast(local, to - from) : std::nullopt;
        if (!hit)
            return;
        hit->distance += from;
        Vector3 outward = Vector3(hit->outward * glm::mat3(placed.toLocal));
        if (cut && from > 0 && hit->isFromWithin) { // the face of the cut
            const float size = glm::length(placed.triangles->Bounds().HalfSize());
            hit->distance = std::min(hit->distance, from + LargerBehind * size);
            outward = face;
        }
        if (hit->distance >= furthest)
            return;
        furthest = hit->distance;
        nearest = PickHit{placed.collider, near.At(hit->distance), hit->distance + *skipped,
                          glm::normalize(outward), hit->corner};
    });
    return nearest;
}

} // namespace Engine
