#pragma once

#include "engine/Math.h"

/// One step towards the target, fast at first and without swinging beyond it. `velocity` begins as 0 and is
/// kept from step to step; most of the way is done in `smoothTime` seconds.
Engine::Vector3 SmoothDamp(const Engine::Vector3& current, const Engine::Vector3& target,
                           Engine::Vector3& velocity, float smoothTime, float seconds);
float SmoothDamp(float current, float target, float& velocity, float smoothTime, float seconds);
