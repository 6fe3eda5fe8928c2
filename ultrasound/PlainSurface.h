#pragma once

#include "engine/drawing/Material.h"

#include <memory>

namespace Brantor::Ultrasound {

/// Of things around the body.
std::shared_ptr<const Engine::Material> PlainSurface(const Engine::Color& color, float roughness);

} // namespace Brantor::Ultrasound
