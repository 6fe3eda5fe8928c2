#pragma once

#include "authoring/body/BodySource.h"

namespace Content {

/// What an item is made of, as its material is named: the one it states, or else what its name and system
/// tell.
std::string SurfaceOf(const SourceItem& item);

} // namespace Content
