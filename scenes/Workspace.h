#pragma once

#include "engine/Errand.h"
#include "engine/Event.h"
#include "engine/drawing/Picture.h"
#include "scenes/SceneXML.h"

#include <memory>
#include <optional>
#include <string>

namespace Brantor::Anatomy::Workspace {

/// As it is now. Scenes keep only parts that can be seen, and those that "Isolate" brings back; somebody who
/// goes on with the workspace also needs all others that are hidden at the moment.
enum class Parts { Seen, AlsoHidden };
SceneXML Capture(Parts parts = Parts::Seen);
/// Only its parts, or the action or microscopic model in place of the body.
SceneXML CaptureShown(Parts parts = Parts::Seen);
/// What the camera sees of it. Nothing without a device that draws.
std::optional<Engine::Picture> TakePicture();

/// For what is saved without a name.
std::string NameByTime(const std::string& beginning);

/// Nothing is shown any more, and nothing is left of the tools. The room doesn't hear of it.
void Reset();
/// The scene's parts, its sex and its layers of muscles are those that the body has next. Comes while nothing
/// is shown of it.
void KeepParts(const SceneXML& scene);
/// Those that were kept, with their feature maps, as long as the errand is under way.
void ShowParts(std::shared_ptr<const SceneXML> scene, const Engine::Errand& errand,
               Engine::Action<> onComplete);
/// Where the model and the camera stand, and what one looks at. Poses of headsets and of screens suit only
/// their own kind.
void PlaceModel(const SceneXML& scene);

} // namespace Brantor::Anatomy::Workspace
