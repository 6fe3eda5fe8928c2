#pragma once

#include "engine/Math.h"
#include "engine/Transform.h"

#include <memory>

namespace Engine {

/// A plane beyond which nothing is seen or hit. It moves with the space in which it lies.
struct Cut {
    Handle<Transform> space;
    Vector4 plane;                          // what it makes less than 0 is away
    std::shared_ptr<const Cut> second = {}; // takes away more; it has none itself

    Vector4 InWorld() const { return space ? plane * glm::inverse(space->WorldMatrix()) : plane; }
    /// Of a place in the world.
    bool Leaves(const Vector3& place) const {
        return glm::dot(InWorld(), Vector4(place, 1)) >= 0 && (!second || second->Leaves(place));
    }
};
using CutRef = std::shared_ptr<const Cut>; // null: nothing is away

} // namespace Engine
