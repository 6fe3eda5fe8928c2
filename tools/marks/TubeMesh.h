#pragma once

#include "engine/drawing/Mesh.h"

#include <span>

namespace Brantor::Tools {

/// Leads through the points, with round ends. A single point gives a ball.
Engine::MeshRef MakeTube(std::span<const Engine::Vector3> points, float radius);

} // namespace Brantor::Tools
