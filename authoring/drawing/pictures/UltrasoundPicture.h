#pragma once

#include "authoring/drawing/pictures/Tracer.h"

namespace Drawing {

/// Liver and kidney as an ultrasound machine shows them, in a sector.
Image DrawUltrasound(const ImageSize& size);
Image DrawUltrasoundFile(const ImageSize& size);

} // namespace Drawing
