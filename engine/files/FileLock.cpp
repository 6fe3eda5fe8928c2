/*
 * Lets programs keep out of each other's way with flock on a file. Each lock opens the file anew,
 * and closing that descriptor gives the lock up; a descriptor of -1 holds nothing.
 */
#include "engine/files/FileLock.h"

#include <cerrno>

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace Engine {

namespace {

int Open(const std::filesystem::path& file) {
    std::error_code exists; // opening the file tells
    std::filesystem::create_directories(file.parent_path(), exists);
    return ::open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
}

int Operation(FileLock::Kind kind) { return kind == FileLock::Kind::Shared ? LOCK_SH : LOCK_EX; }

} // namespace

FileLock::FileLock(const std::filesystem::path& file, Kind kind) : _file(Open(file)) {
    while (_file >= 0 && ::flock(_file, Operation(kind)) != 0 && errno == EINTR) {
    }
}

std::optional<FileLock> FileLock::Try(const std::filesystem::path& file, Kind kind) {
    FileLock lock(Open(file));
    if (lock._file >= 0 && ::flock(lock._file, Operation(kind) | LOCK_NB) != 0)
        return std::nullopt;
    return lock;
}

FileLock::~FileLock() {
    if (_file >= 0)
        ::close(_file);
}

// Asks by trying to take the lock: where that works, the caller's open file holds it until it is
// closed.
bool IsBeingWritten(int openFile) { return ::flock(openFile, LOCK_EX | LOCK_NB) != 0; }

} // namespace Engine
