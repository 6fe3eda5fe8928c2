#pragma once

#include "engine/drawing/Camera.h"

/// From where the camera sees something around this point as high as the picture; `margin` is how much
/// further away it stays, in sizes.
Engine::Vector3 PlaceToSee(const Engine::Camera& camera, const Engine::Vector3& center, float size,
                           float margin);
