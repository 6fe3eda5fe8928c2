#pragma once

#include "engine/Picture.h"
#include "scenes/SceneXML.h"

#include <optional>

namespace Brantor::Anatomy::Workspace {

/// As it is now.
SceneXML Capture();
/// What the camera sees of it. Nothing without a device that draws.
std::optional<Engine::Picture> TakePicture();

/// Nothing is shown any more, and nothing is left of the tools. The room doesn't hear of it.
void Reset();
/// Where the model and the camera stand in its present mode. Poses of headsets and of screens suit only their
/// own kind.
void PlaceModel(const SceneXML& scene);

} // namespace Brantor::Anatomy::Workspace
