#pragma once

#include "engine/Result.h"

#include <cstdint>
#include <span>
#include <string_view>

namespace Engine {

/// Reads a picture's first component, whose numbers have so many bytes: its highest bytes lie first, then the
/// next ones, each plane with its runs. The library's own decoder reads on behind damaged ones.
Result<> DecodeRunLengths(std::string_view bytes, int bytesEach, std::span<std::int32_t> values);

} // namespace Engine
