/*
 * Builds a content folder from the user's own body by running the content-builder program, unless
 * the target already has the right state. The state is a hash over the source files and the number
 * of the surrounding content. The result grows in a folder of its own and replaces the target when
 * it is complete.
 */
#include "core/content/OwnBody.h"

#include "engine/Process.h"
#include "engine/Text.h"
#include "engine/files/Cipher.h"
#include "engine/files/Files.h"

#include <chrono>
#include <set>
#include <system_error>

using namespace Engine;

namespace {

using Path = std::filesystem::path;

/// Differs as soon as a file of the body, or the content around it, does.
std::string StateOf(const Path& source, const Path& surroundings) {
    // Sorted, because a directory is listed in no fixed order and the same files must give the
    // same hash. Each entry holds the relative path, size and time of last change.
    std::set<std::string> files;
    std::error_code missing;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(source, missing)) {
        if (entry.is_regular_file(missing))
            files.insert(
                entry.path().lexically_relative(source).string() + " " +
                std::to_string(entry.file_size(missing)) + " " +
                std::to_string(
                    std::chrono::nanoseconds(entry.last_write_time(missing).time_since_epoch()).count()));
    }
    const Result<std::string> number = ReadFile(surroundings / "number");
    std::string all = number ? *number : "";
    for (const std::string& file : files)
        all += "\n" + file;
    return ToHex(Sha256(all));
}

} // namespace

Result<> BuildOwnBody(const Path& source, const Path& target, const std::function<void(float)>& onProgress) {
    const Path built = FolderOfProgram() / "content", begun = target.string() + ".new",
               stateFile = target / "state";
    // Taken before the build: if a source file changes meanwhile, the recorded state no longer
    // fits and the next call builds again.
    const std::string state = StateOf(source, built);
    std::error_code ignored;
    if (const Result<std::string> there = ReadFile(stateFile); there && *there == state)
        return {};
    // An interrupted run may have left a partial folder here.
    std::filesystem::remove_all(begun, ignored);
    std::string trouble;
    const Result<> made =
        RunProgram(FolderOfProgram() / "content-builder",
                   {"--body", source.string(), built.string(), begun.string()}, [&](const std::string& line) {
                       // The builder's lines are either a number, which is progress, or a message,
                       // of which the last is kept as the reason for a failure.
                       if (const auto share = ParseFloat(line))
                           onProgress(*share);
                       else
                           trouble = line;
                   });
    if (!made)
        return trouble.empty() ? made : Error(trouble);
    if (Result<> written = WriteFile(begun / "state", state); !written)
        return written;
    // A rename can't replace a folder that has files in it, so the old one goes first.
    std::filesystem::remove_all(target, ignored);
    std::error_code failure;
    std::filesystem::rename(begun, target, failure);
    return failure ? Result<>(Error(target.string() + ": " + failure.message())) : Result<>();
}
