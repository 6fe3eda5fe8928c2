#pragma once

#include "authoring/drawing/pictures/Tracer.h"

namespace Drawing {

/// A hand with one marked bone.
Image DrawQuiz(const ImageSize& size);
Image DrawQuizFile(const ImageSize& size);

} // namespace Drawing
