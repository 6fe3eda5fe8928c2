#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// From the brain to where they end. The optic nerve belongs to the eye; here its crossing and its tracts are
/// drawn.
Parts MakeCranialNerves();

} // namespace Drawing
