/*
 * Reads the program's content files, either from the source folder on disk or from a table of
 * bytes linked into the program. Sources() settles which at its first call, and both functions
 * follow it for the whole run, with the same form of path either way.
 */
#include "engine/files/Embedded.h"

#include "engine/files/Files.h"

#include <algorithm>
#include <filesystem>

extern "C" {
struct EmbeddedFile {
    const char* name;
    const char* begin;
    const char* end;
};
// An entry with a null name ends the table.
extern const EmbeddedFile EmbeddedFiles[];
}

namespace Engine {

namespace {

const std::filesystem::path& Sources() {
    static const std::filesystem::path folder = [] {
        std::error_code error; // a folder that can't be looked at isn't there
        return std::filesystem::exists(SOURCE_FOLDER "/content", error) ? SOURCE_FOLDER : "";
    }();
    return folder;
}

} // namespace

std::optional<std::string> ReadEmbedded(std::string_view path) {
    if (!Sources().empty()) {
        if (Result<std::string> content = ReadFile(Sources() / path))
            return std::move(*content);
        // No fallback to the table: while the sources are in use, a file that can't be read there
        // counts as missing.
        return std::nullopt;
    }
    for (const EmbeddedFile* file = EmbeddedFiles; file->name; ++file) {
        if (path == file->name)
            return std::string(file->begin, file->end);
    }
    return std::nullopt;
}

std::vector<std::string> EmbeddedIn(std::string_view folder) {
    std::vector<std::string> paths;
    if (!Sources().empty()) {
        std::error_code error; // a missing folder holds nothing
        for (const auto& entry : std::filesystem::recursive_directory_iterator(Sources() / folder, error)) {
            if (entry.is_regular_file())
                paths.push_back(std::filesystem::relative(entry.path(), Sources()).generic_string());
        }
    } else {
        for (const EmbeddedFile* file = EmbeddedFiles; file->name; ++file) {
            const std::string_view name = file->name;
            // The slash keeps neighbours out: "content/maps" doesn't take in "content/maps2/a".
            if (name.starts_with(folder) && name.substr(folder.size()).starts_with('/'))
                paths.emplace_back(name);
        }
    }
    // A folder on disk is listed in no particular order, so sorting makes the result repeatable.
    std::sort(paths.begin(), paths.end());
    return paths;
}

} // namespace Engine
