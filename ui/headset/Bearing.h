#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Box.h"
#include "engine/Math.h"
#include "engine/SceneObject.h"

#include <vector>

/// Where a window, or something else, stands around somebody: in degrees to the right of the world's z axis.
struct Bearing {
    float middle = 0, reach = 0; // to either side

    static Bearing Of(const Engine::AnchoredRect& window, const Engine::Vector3& eyes);
    static Bearing Of(const Engine::Box& box, const Engine::Vector3& eyes);
    /// Of all open windows below it.
    static std::vector<Bearing> OfAllIn(const Engine::SceneObject& place, const Engine::Vector3& eyes);
    /// Of all that can be used in these windows.
    static std::vector<Bearing> OfControlsIn(const Engine::SceneObject& place, const Engine::Vector3& eyes);

    /// One of them covers something of the other.
    bool Meets(const Bearing& other) const;
    bool MeetsAny(const std::vector<Bearing>& others) const;
    /// The nearest one that meets none of them; itself where they leave no room.
    Bearing Beside(const std::vector<Bearing>& others) const;
};
