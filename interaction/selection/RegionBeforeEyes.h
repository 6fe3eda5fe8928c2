#pragma once

#include "engine/SceneObject.h"

#include <string>

namespace Brantor::Anatomy {

/// Lets the user see a region of the map that stands in a part's place: a part that is small in the picture
/// comes near, and the model turns until the region looks towards the camera. In headsets it only turns,
/// in a room towards the first one there.
void BringBeforeEyes(const Engine::SceneObject& region, const std::string& partId);

} // namespace Brantor::Anatomy
