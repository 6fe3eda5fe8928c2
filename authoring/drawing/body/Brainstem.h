#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// An enlarged, hollow brainstem with the nuclei of the cranial nerves. Its right half stands aside.
Parts MakeBrainstem();

} // namespace Drawing
