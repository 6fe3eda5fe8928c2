#include "engine/SharedFile.h"

#include "engine/FileLock.h"

namespace Engine {

Result<> ChangeFile(const std::filesystem::path& file, const FileChange& change, Readers readers) {
    // The file itself can't carry the lock, for it is replaced.
    const FileLock lock(file.string() + ".lock", FileLock::Kind::Alone);
    const Result<std::optional<std::string>> present = ReadIfThere(file);
    if (!present)
        return Error(present.Why());
    const Result<std::string> next = change(*present);
    if (!next)
        return Error(next.Why());
    return *present == *next ? Result<>() : WriteFile(file, *next, readers);
}

} // namespace Engine
