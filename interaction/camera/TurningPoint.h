#pragma once

#include "engine/Math.h"
#include "engine/SceneObject.h"

// Around which point a drag turns the model on a flat screen: whoever turned it around one that isn't seen
// would lose what he looks at.

/// Whether a part of the model goes on beyond the picture, or far into its depth.
bool GoesBeyondPicture(const Engine::SceneObject& part);
/// The point before, as long as that is seen; else what is seen nearest to the picture's middle.
Engine::Vector3 SeenTurningPoint(const Engine::Vector3& before);
