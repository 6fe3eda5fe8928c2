#pragma once

#include "engine/Math.h"
#include "engine/SceneObject.h"

#include <optional>

namespace Engine {

/// What a user sees of an interface element.
struct Sight {
    Rect area; // in screen pixels, without what masks and the screen's edges cut off
    float opacity = 0;
};

/// Nothing for an element that is inactive, clear, or cut off entirely.
std::optional<Sight> SightOf(const SceneObject& element);

/// The same for the element with all that is below it.
bool IsSeen(const SceneObject& element);

/// In screen pixels, whether it can be seen or not. Empty for what is no interface element.
Rect AreaOnScreen(const SceneObject& element);

/// Whether the first one is painted over the second.
bool LiesBefore(const SceneObject& first, const SceneObject& second);

/// Where a pointer gets to an element, or to something that belongs to it.
struct Reach {
    std::optional<Vector2> point; // nothing while it can't be seen, is covered, or lets the pointer through
    Handle<SceneObject> cover;    // what is in the way then
    bool isSeen = false;
};
Reach ReachOf(const SceneObject& element);

} // namespace Engine
