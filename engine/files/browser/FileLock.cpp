#include "engine/files/FileLock.h"

namespace Engine {

// Each page has files of its own in memory, so nobody else is in the way. What several pages change comes
// together in the browser's storage (engine/files/browser/SharedFile.cpp).
FileLock::FileLock(const std::filesystem::path&, Kind) : _file(-1) {}
std::optional<FileLock> FileLock::Try(const std::filesystem::path&, Kind) { return FileLock(-1); }
FileLock::~FileLock() = default;

// The browser keeps no unfinished files, so whatever there is has somebody who writes it.
bool IsBeingWritten(int) { return true; }

} // namespace Engine
