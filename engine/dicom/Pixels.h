#pragma once

#include "engine/Result.h"

#include <span>

class DcmItem;

namespace Engine {

/// The values of one picture, as the scanner measured them.
Result<> ReadDicomValues(DcmItem& dataset, int picture, std::span<float> values);

} // namespace Engine
