#pragma once

#include <filesystem>
#include <optional>
#include <utility>

namespace Engine {

/// What programs agree on among themselves by locking a file. Held until it is destroyed, and never longer
/// than the process lives.
class FileLock {
public:
    enum class Kind { Shared, Alone };

    /// Waits for the others. The file and its folder are made; without a right to do so nothing is locked.
    FileLock(const std::filesystem::path& file, Kind kind);
    /// None while others are in the way.
    static std::optional<FileLock> Try(const std::filesystem::path& file, Kind kind);

    FileLock(FileLock&& other) noexcept : _file(std::exchange(other._file, -1)) {}
    FileLock& operator=(FileLock&& other) noexcept {
        std::swap(_file, other._file);
        return *this;
    }
    ~FileLock();

private:
    explicit FileLock(int file) : _file(file) {}
    int _file;
};

/// Whether somebody still writes the new file that will replace another one, and so holds its lock.
bool IsBeingWritten(int openFile);

} // namespace Engine
