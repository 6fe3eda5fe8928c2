#pragma once

#include "engine/drawing/Camera.h"
#include "engine/drawing/Picture.h"

#include <optional>

/// All of a volume from the front, 256 pixels wide; nothing where nothing is drawn. The camera moves there
/// and is on only for that moment.
std::optional<Engine::Picture> TakeVolumePicture(Engine::Camera& camera, const Engine::Transform& volume,
                                                 const Engine::Vector3& size);

/// The lowest row becomes the first column. Presets' pictures lie on their side in the files.
Engine::Picture TurnedRight(const Engine::Picture& picture);
