#pragma once

#include "engine/Result.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace Engine {

std::string Gzipped(std::string_view bytes);
/// An error for damaged bytes, and for those that grow beyond `most`.
Result<std::string> Gunzipped(std::string_view bytes, std::uint64_t most = std::uint64_t(4) << 30);

} // namespace Engine
