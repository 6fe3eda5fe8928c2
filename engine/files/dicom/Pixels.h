#pragma once

#include "engine/Result.h"

#include <span>

class DcmItem;

namespace Engine {

/// Whether the pictures are compressed in none of the ways that can be read.
bool HasUnknownCompression(DcmItem& dataset);

/// The values of one picture, as the scanner measured them.
Result<> ReadDicomValues(DcmItem& dataset, int picture, std::span<float> values);

} // namespace Engine
