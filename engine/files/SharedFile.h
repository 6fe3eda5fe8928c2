#pragma once

#include "engine/files/Files.h"

#include <filesystem>
#include <functional>
#include <optional>
#include <string>

namespace Engine {

/// None where there is no such file.
inline Result<std::optional<std::string>> ReadIfThere(const std::filesystem::path& file) {
    std::error_code unknown; // reading it tells what is wrong
    if (!std::filesystem::exists(file, unknown) && !unknown)
        return std::optional<std::string>();
    Result<std::string> text = ReadFile(file);
    if (!text)
        return Error(text.Why());
    return std::optional(std::move(*text));
}

/// Makes a file's next content of its present one; none: there is no such file. It may be asked more than
/// once, also later and on another thread, so it holds all that it needs.
using FileChange = std::function<Result<std::string>(const std::optional<std::string>& present)>;

/// None when the change leaves the file as it is.
inline Result<std::optional<std::string>> NextContent(const std::filesystem::path& file,
                                                      const FileChange& change) {
    const Result<std::optional<std::string>> present = ReadIfThere(file);
    if (!present)
        return Error(present.Why());
    Result<std::string> next = change(*present);
    if (!next)
        return Error(next.Why());
    return *present == *next ? std::nullopt : std::optional(std::move(*next));
}

/// For files that several programs change, each a part of them: nobody's change gets lost.
Result<> ChangeFile(const std::filesystem::path& file, const FileChange& change,
                    Readers readers = Readers::Everybody);

} // namespace Engine
