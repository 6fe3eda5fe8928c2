#pragma once

#include "anatomy/PartState.h"
#include "engine/SceneObject.h"
#include "interaction/selection/ISelectable.h"

#include <string>

namespace Brantor::Anatomy {

/// Lets the user point at and select a part, on this device's way. A piece of a microscopic model has no
/// state.
ISelectable& MakeSelectable(Engine::SceneObject& object, const std::string& id,
                            Engine::Handle<PartState> partState, bool isSubPart);

/// Lets the user point at and select all that is seen of a model which didn't come as a part of the body.
/// Whose name begins with the id of a part or subpart counts as that; marks of tools are left out.
struct PopulateModelWithInteractionScripts {
    static void GetObject(Engine::SceneObject& object) { Traverse(object.Transform()); }
    static void Traverse(Engine::Transform& model);
};

} // namespace Brantor::Anatomy
