#pragma once

#include "engine/Result.h"

#include <filesystem>
#include <string>
#include <string_view>

namespace Content {

/// Whether a program will understand these bytes as an asset of this kind. `file` is where they come from.
/// Needs a running engine that knows the components.
Engine::Result<> CheckPayload(std::string_view kind, const std::string& bytes,
                              const std::filesystem::path& file);

} // namespace Content
