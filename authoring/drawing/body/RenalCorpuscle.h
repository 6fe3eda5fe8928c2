#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// A filter of the kidney with its vessels and the beginning of its tubule, some thousand times as large as
/// in the body. Its capsule is open in front.
Parts MakeRenalCorpuscle();

} // namespace Drawing
