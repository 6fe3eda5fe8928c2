#pragma once

#include "engine/files/Files.h"

#include <filesystem>
#include <functional>
#include <optional>
#include <string>

namespace Engine {

/// None where there is no such file.
Result<std::optional<std::string>> ReadIfThere(const std::filesystem::path& file);

/// Makes a file's next content of its present one; none: there is no such file. It may be asked more than
/// once, also later and on another thread, so it holds all that it needs.
using FileChange = std::function<Result<std::string>(const std::optional<std::string>& present)>;

/// None when the change leaves the file as it is.
Result<std::optional<std::string>> NextContent(const std::filesystem::path& file, const FileChange& change);

/// For files that several programs change, each a part of them: nobody's change gets lost.
Result<> ChangeFile(const std::filesystem::path& file, const FileChange& change,
                    Readers readers = Readers::Everybody);

} // namespace Engine
