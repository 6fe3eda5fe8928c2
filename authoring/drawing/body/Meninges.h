#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// The leaves of dura mater that part the pieces of the brain.
Parts MakeMeninges();

} // namespace Drawing
