#pragma once

#include "engine/Result.h"

#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Engine {

/// Why a file couldn't be written when the disk is full: a text's id.
constexpr const char* NoRoom = "There is no room left on this device, so not everything could be saved.";

enum class Readers { Everybody, Owner };

Result<std::string> ReadFile(const std::filesystem::path& file);
/// Written beside the old one, flushed, and moved into its place; missing folders are made.
Result<> WriteFile(const std::filesystem::path& file, std::string_view content,
                   Readers readers = Readers::Everybody);

/// Makes sure that the folder is there and that only its owner can look inside.
Result<> MakeOwnFolder(const std::filesystem::path& folder);

/// What becomes of a file that isn't whole yet when its program is killed.
enum class Remains { Go, Stay };

/// Takes a file's new content piece by piece, beside the old one, until it is whole. Otherwise all of it
/// goes.
class FileReplacement {
public:
    explicit FileReplacement(std::filesystem::path file, Readers readers = Readers::Everybody,
                             Remains remains = Remains::Go);
    /// What has stayed in this folder of programs that are gone. From now on it is this program's.
    static std::vector<std::unique_ptr<FileReplacement>> TakeRemains(const std::filesystem::path& folder);
    ~FileReplacement();
    FileReplacement(const FileReplacement&) = delete;
    FileReplacement& operator=(const FileReplacement&) = delete;

    const std::filesystem::path& File() const { return _file; }
    /// Where it lies until then.
    const std::filesystem::path& Meanwhile() const { return _fresh; }

    Result<> Append(std::string_view content);
    /// At any place of it, also beyond its end so far.
    Result<> Write(std::int64_t place, std::string_view content);
    /// Waits until the disk has it, so that it also outlives a loss of power.
    Result<> Flush();
    Result<> MoveIntoPlace();
    /// As if the program had been killed now.
    void Leave();
    /// Flushed files of one folder. Even when the program is killed meanwhile, all of them come into place or
    /// none; then `FinishReplacements` does the rest. A file that is no longer wanted can go with the old
    /// ones.
    static Result<> MoveTogether(const std::vector<FileReplacement*>& files,
                                 const std::filesystem::path& unwanted = {});

private:
    FileReplacement(std::filesystem::path file, std::filesystem::path remains, int handle)
        : _file(std::move(file)), _fresh(std::move(remains)), _handle(handle) {}
    void Open(Readers readers, Remains remains);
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
