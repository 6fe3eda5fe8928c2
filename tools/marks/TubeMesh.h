#pragma once

#include "engine/drawing/MeshRenderer.h"

#include <span>

namespace Brantor::Tools {

/// Leads through the points, with round ends. A single point gives a ball.
Engine::MeshRef MakeTube(std::span<const Engine::Vector3> points, float radius);

/// Lit, of one colour, which "color" changes.
Engine::MeshRenderer& AddShape(Engine::Transform& parent, const char* name, Engine::MeshRef mesh,
                               const Engine::Color& color);

} // namespace Brantor::Tools
