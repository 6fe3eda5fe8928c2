#include "engine/files/SharedFile.h"

#include "engine/files/FileLock.h"

namespace Engine {

Result<> ChangeFile(const std::filesystem::path& file, const FileChange& change, Readers readers) {
    // The file itself can't carry the lock, for it is replaced.
    const FileLock lock(file.string() + ".lock", FileLock::Kind::Alone);
    const Result<std::optional<std::string>> next = NextContent(file, change);
    if (!next)
        return Error(next.Why());
    return *next ? WriteFile(file, **next, readers) : Result<>();
}

} // namespace Engine
