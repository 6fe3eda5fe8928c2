#pragma once

#include "authoring/drawing/pictures/Tracer.h"

namespace Drawing {

/// Soft lamps, to lie over a backdrop of any colour.
Image DrawBackground(const ImageSize& size);

/// What wanders over a card when the pointer comes.
Image DrawGleam(const ImageSize& size);

} // namespace Drawing
