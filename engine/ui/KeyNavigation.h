#pragma once

#include "engine/input/Input.h"
#include "engine/ui/Selectable.h"

#include <optional>

namespace Engine {

class Scene;

/// How keys lead from one element to another: arrows by place, Tab by order.
enum class KeyStep { Left, Right, Up, Down, Next, Previous };

std::optional<KeyStep> StepOf(Key key, bool shift);

/// Among those that can be used and aren't covered; what a scroll view hides is brought into view. Null when
/// there is none in that direction, or when the element's own navigation forbids it.
Handle<Selectable> NextByKeys(const Scene& scene, const Handle<SceneObject>& from, KeyStep step);

} // namespace Engine
