/*
 * Builds a constant material for the "surface" shader, where the caller chooses colour and
 * roughness and the rest is fixed.
 */
#include "ultrasound/PlainSurface.h"

using namespace Engine;

std::shared_ptr<const Material> Brantor::Ultrasound::PlainSurface(const Color& color, float roughness) {
    Material surface("surface");
    surface.Set("color", color);
    surface.Set("scatter", color);
    surface.Set("roughness", roughness);
    surface.Set("specular", 0.035f);
    surface.Set("wrap", 0.2f);
    return std::make_shared<const Material>(std::move(surface));
}
