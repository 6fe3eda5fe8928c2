#pragma once

#include "engine/Result.h"

#include <cstdint>
#include <span>
#include <string_view>

namespace Engine {

/// Reads a picture's first component. An error when it isn't as large as `columns` and `rows` say.
Result<> DecodeJpeg2000(std::string_view bytes, int columns, int rows, std::span<std::int32_t> values);

} // namespace Engine
