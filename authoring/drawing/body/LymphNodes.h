#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// Lymph nodes with the vessels between them, and the thoracic duct.
Parts MakeLymphNodes();

} // namespace Drawing
