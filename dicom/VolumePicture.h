#pragma once

#include "engine/drawing/Camera.h"
#include "engine/drawing/Picture.h"
#include "engine/xr/Pose.h"

#include <optional>

/// All of a volume from the front, 256 pixels wide; nothing where nothing is drawn. The camera moves there
/// and is on only for that moment.
std::optional<Engine::Picture> TakeVolumePicture(Engine::Camera& camera, const Engine::Transform& volume,
                                                 const Engine::Vector3& size);

/// What is seen of it from an eye, as large as fits, 256 pixels wide; nothing where that is nothing. What the
/// eye has in sight is measured a metre ahead of it. The camera's angle is another one afterwards.
std::optional<Engine::Picture> TakePictureFrom(Engine::Camera& camera, const Engine::Pose& eye,
                                               const Engine::Rect& sight);

/// The lowest row becomes the first column. Presets' pictures lie on their side in the files.
Engine::Picture TurnedRight(const Engine::Picture& picture);
