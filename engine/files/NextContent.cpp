/*
 * Works out what a file is to hold next: its present text, or none, goes through the change, and a
 * text comes back only where it differs.
 */
#include "engine/files/SharedFile.h"

namespace Engine {

Result<std::optional<std::string>> ReadIfThere(const std::filesystem::path& file) {
    std::error_code unknown; // reading it tells what is wrong
    // A failed look doesn't count as absence.
    if (!std::filesystem::exists(file, unknown) && !unknown)
        return std::optional<std::string>();
    Result<std::string> text = ReadFile(file);
    if (!text)
        return Error(text.Why());
    return std::optional(std::move(*text));
}

Result<std::optional<std::string>> NextContent(const std::filesystem::path& file, const FileChange& change) {
    const Result<std::optional<std::string>> present = ReadIfThere(file);
    if (!present)
        return Error(present.Why());
    Result<std::string> next = change(*present);
    if (!next)
        return Error(next.Why());
    // An absent file differs even from an empty text.
    return *present == *next ? std::nullopt : std::optional(std::move(*next));
}

} // namespace Engine
