#pragma once

#include "engine/SceneObject.h"

namespace Brantor::Anatomy {

/// Lets the user point at and select all that is seen of a model which didn't come as a part of the body.
/// Whose name begins with the id of a part or subpart counts as that; marks of tools are left out.
struct PopulateModelWithInteractionScripts {
    static void GetObject(Engine::SceneObject& object) { Traverse(object.Transform()); }
    static void Traverse(Engine::Transform& model);
};

} // namespace Brantor::Anatomy
