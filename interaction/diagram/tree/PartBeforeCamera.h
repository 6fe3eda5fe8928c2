#pragma once

#include "engine/SceneObject.h"

/// Puts a part where it can be looked at from all sides: as large as the screen allows, beside the windows,
/// and on phones in the middle. From then on the model turns around it. In a headset it comes before
/// the eyes.
void PlaceBeforeCamera(Engine::SceneObject& part);

/// How far a camera with this vertical angle, in degrees, stands from something with this radius.
float CalculateCameraFocusPosition(float radius, float fieldOfView);
