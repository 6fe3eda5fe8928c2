#include "engine/files/SharedFile.h"

#include "engine/Log.h"

#include <emscripten/emscripten.h>

#include <map>
#include <mutex>
#include <utility>
#include <vector>

namespace Engine {

namespace {

/// Each page has files of its own in memory. So that the browser's storage gets what all of them have
/// changed, a change is made once more, of what lies there by then: page.js asks for it.
struct Changes {
    std::mutex mutex;
    // By file, which stays when all are stored. The browser may still refuse those that are on their way.
    std::map<std::string, std::vector<FileChange>> notStored, onTheirWay;
};

Changes& All() {
    static Changes all;
    return all;
}

} // namespace

Result<> ChangeFile(const std::filesystem::path& file, const FileChange& change, Readers readers) {
    const Result<std::optional<std::string>> next = NextContent(file, change);
    if (!next)
        return Error(next.Why());
    if (!*next)
        return {};
    {
        constexpr std::size_t Many = 1000; // so many wait only where the browser stores nothing
        const std::lock_guard lock(All().mutex);
        std::vector<FileChange>& changes = All().notStored[file.string()];
        if (changes.size() >= Many)
            changes.clear();
        changes.push_back(change);
    }
    return WriteFile(file, **next, readers);
}

} // namespace Engine

extern "C" {

/// Whether other pages may change the file too.
EMSCRIPTEN_KEEPALIVE bool IsSharedFile(const char* file) {
    const std::lock_guard lock(Engine::All().mutex);
    return Engine::All().notStored.contains(file);
}

/// Makes the file of what others have stored, which lies in `stored`, and of what this page has changed.
EMSCRIPTEN_KEEPALIVE void ChangeStoredFile(const char* file, const char* stored) {
    using namespace Engine;
    std::vector<FileChange> changes;
    {
        const std::lock_guard lock(All().mutex);
        changes = All().onTheirWay[file] = std::exchange(All().notStored[file], {});
    }
    const Result<std::optional<std::string>> found = ReadIfThere(stored);
    std::optional<std::string> present = found ? *found : std::nullopt;
    for (const FileChange& change : changes) {
        if (Result<std::string> next = change(present))
            present = std::move(*next);
        else
            Log::Error(next.Why());
    }
    if (!present)
        return;
    if (const Result<> written = WriteFile(file, *present); !written)
        Log::Error(written.Why());
}

/// How that ended. Changes that the browser hasn't taken go there with the next ones.
EMSCRIPTEN_KEEPALIVE void EndStoring(const char* file, bool isStored) {
    using namespace Engine;
    const std::lock_guard lock(All().mutex);
    std::vector<FileChange> changes = std::exchange(All().onTheirWay[file], {});
    std::vector<FileChange>& later = All().notStored[file];
    if (!isStored)
        later.insert(later.begin(), changes.begin(), changes.end());
}
}
