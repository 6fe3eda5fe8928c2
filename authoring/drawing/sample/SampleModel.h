#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// A part's file, in metres, without triangles that hardly change its shape.
std::string ToSampleModel(const Part& part);

} // namespace Drawing
