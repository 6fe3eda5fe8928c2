#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// Tongue, soft palate, tonsils, salivary glands and pharynx, thyroid and parathyroid glands.
Parts MakeThroat(float cell);

} // namespace Drawing
