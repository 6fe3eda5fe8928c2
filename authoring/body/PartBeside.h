#pragma once

#include "authoring/body/ViewPainter.h"

namespace Content {

/// What is left of a closed part when all on the negative side of a plane is cut away, and the face that
/// shows there, in the colours that programs give it.
std::vector<PaintedPart> PartBeside(const Engine::Vector4& plane, const PaintedPart& part);

} // namespace Content
