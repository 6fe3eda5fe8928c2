#pragma once

#include "engine/Result.h"

#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

enum class Readers { Everybody, Owner };

Result<std::string> ReadFile(const std::filesystem::path& file);
/// Written beside the old one, flushed, and moved into its place; missing folders are made.
Result<> WriteFile(const std::filesystem::path& file, std::string_view content,
                   Readers readers = Readers::Everybody);

/// Makes sure that the folder is there and that only its owner can look inside.
Result<> MakeOwnFolder(const std::filesystem::path& folder);

/// Takes a file's new content piece by piece, beside the old one, until it is whole. Otherwise all of it
/// goes.
class FileReplacement {
public:
    explicit FileReplacement(std::filesystem::path file, Readers readers = Readers::Everybody);
    ~FileReplacement();
    FileReplacement(const FileReplacement&) = delete;
    FileReplacement& operator=(const FileReplacement&) = delete;

    Result<> Append(std::string_view content);
    /// At any place of it, also beyond its end so far.
    Result<> Write(std::int64_t place, std::string_view content);
    /// Waits until the disk has it, so that it also outlives a loss of power.
    Result<> Flush();
    Result<> MoveIntoPlace();
    /// Flushed files of one folder. Even when the program is killed meanwhile, all of them come into place or
    /// none; then `FinishReplacements` does the rest. A file that is no longer wanted can go with the old
    /// ones.
    static Result<> MoveTogether(const std::vector<FileReplacement*>& files,
                                 const std::filesystem::path& unwanted = {});

private:
    void Open(Readers readers);
    Error Failure(int reason) const;

    std::filesystem::path _file, _fresh;
    int _handle = -1;
    int _whyNotOpen = 0;
};

/// Only replacements on their way have such names.
bool IsNameOfReplacement(std::string_view name);
/// Completes what a program was about to do in this folder when it was killed.
void FinishReplacements(const std::filesystem::path& folder);
/// Removes what programs that were killed left of such replacements, in this folder and all below. Others
/// that are still being written stay.
void RemoveUnfinishedFiles(const std::filesystem::path& folder);

} // namespace Engine
