#pragma once

#include "authoring/drawing/pictures/Tracer.h"

namespace Drawing {

/// Four small pictures as a folder shows them.
Image DrawFiles(const ImageSize& size);

} // namespace Drawing
