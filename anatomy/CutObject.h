#pragma once

#include "engine/SceneObject.h"
#include "engine/drawing/Cut.h"

namespace Brantor::Anatomy {

/// All that is seen of an object and its children, as one solid, and where it can be clicked.
void CutObject(const Engine::SceneObject& object, const Engine::CutRef& cut);

} // namespace Brantor::Anatomy
