#pragma once

#include "authoring/body/ViewPainter.h"

namespace Content {

/// What is left of a closed part when all on the left of the body's median plane is cut away, and the face
/// that shows there, in the colours that programs give it.
std::vector<PaintedPart> RightHalfOf(const PaintedPart& part);

} // namespace Content
