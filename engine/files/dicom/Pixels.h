#pragma once

#include "engine/Result.h"

#include <span>
#include <string_view>

class DcmItem;

namespace Engine {

/// Whether the values are stored in one of the ways that can be read: one of the `DicomTroubles`, or empty.
std::string_view TroubleWithValues(DcmItem& dataset);

/// The values of one picture, as the scanner measured them.
Result<> ReadDicomValues(DcmItem& dataset, int picture, std::span<float> values);

} // namespace Engine
