#pragma once

#include "authoring/drawing/pictures/Tracer.h"

namespace Drawing {

/// A head from which a corner is cut, with a scan on the cut faces.
Image DrawDicom(const ImageSize& size);
Image DrawDicomFile(const ImageSize& size);

} // namespace Drawing
