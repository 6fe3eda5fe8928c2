/*
 * Finds hits one by one, casting again from just behind the last until nothing is met within the
 * remaining reach.
 */
#pragma once

#include "engine/Runtime.h"
#include "engine/picking/Picking.h"

#include <vector>

/// What lies on a ray one behind the other.
inline std::vector<Engine::PickHit> HitsAlong(Engine::Ray ray,
                                              std::uint32_t layers = Engine::Picking::AllLayers,
                                              float furthest = Engine::Picking::Endless) {
    // Without this step the next cast could meet the same surface again, and the loop might not
    // end.
    constexpr float Beyond = 1e-5f;
    std::vector<Engine::PickHit> hits;
    while (const auto hit =
               Engine::Runtime::Current().Single<Engine::Picking>()->Cast(ray, layers, furthest)) {
        hits.push_back(*hit);
        const float way = hit->distance + Beyond;
        ray.origin = ray.origin + glm::normalize(ray.direction) * way;
        furthest -= way;
    }
    return hits;
}
