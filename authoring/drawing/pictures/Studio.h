#pragma once

#include "authoring/drawing/pictures/Tracer.h"

namespace Drawing {

/// The lamps turn with the camera, so all pictures are lit from the upper left.
Lighting StudioLight(float turn);

/// Keeps bright places from losing their colour.
vec3 Soften(vec3 light);

/// What a shell drawn by `RenderGlass` adds.
vec3 GlassLight(vec4 glass);

/// A picture with opacity, made for the colour of the lobby's cards. `solid` and `glass` are as rendered.
Image OnCard(const Image& solid, const Image& glass);

/// Less and less opaque between two heights, 0 at the top and 1 at the bottom.
void FadeOut(Image& picture, float from, float to);

} // namespace Drawing
