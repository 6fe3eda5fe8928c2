#pragma once

#include "authoring/drawing/body/Figure.h"
#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// The skin with what is of another colour on it: lips, brows, nails and the like, and with eyes between the
/// lids.
Part MakeColoredSkin(float cell, Sex sex, const char* id);

} // namespace Drawing
