#pragma once

#include "multiuser/wire/NetValues.h"
#include "scenes/SceneXML.h"

#include <utility>
#include <vector>

namespace Brantor::Anatomy {

/// What the present workspace has beside its scene: the open function, the selection and all else that stored
/// scenes do without. These room actions bring whoever has the scene to the same state.
std::vector<std::pair<int, NetValues>> ActionsBesideScene(const SceneXML& scene);

} // namespace Brantor::Anatomy
