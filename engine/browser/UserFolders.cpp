/*
 * Gives the root as the home folder, and saves a picture as a download by clicking a link made for
 * it.
 */
#include "engine/UserFolders.h"

#include <emscripten.h>

namespace Engine {

std::filesystem::path HomeFolder() { return "/"; }

Result<std::string> KeepPicture(const std::string& name, std::string_view content) {
    // Done on the main thread, since workers have no `document`; `slice` copies the bytes out of
    // the heap for the blob.
    MAIN_THREAD_EM_ASM(
        {
            const link = document.createElement("a");
            link.href = URL.createObjectURL(new Blob([HEAPU8.slice($1, $1 + $2)]));
            link.download = UTF8ToString($0);
            link.click();
            URL.revokeObjectURL(link.href);
        },
        name.c_str(), content.data(), content.size());
    return name;
}

} // namespace Engine
