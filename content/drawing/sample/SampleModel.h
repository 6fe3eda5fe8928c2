#pragma once

#include "content/drawing/body/Part.h"

namespace Drawing {

/// A part's file, in metres, without triangles that change its shape by less than a quarter of a millimetre.
std::string ToSampleModel(const Part& part);

} // namespace Drawing
