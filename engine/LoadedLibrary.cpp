/*
 * Looks up a symbol in a shared library from the program's folder.
 */
#include "engine/LoadedLibrary.h"

#include "engine/Process.h"

#include <dlfcn.h>

namespace Engine {

Result<const void*> FindInLibrary(const char* library, const char* name) {
    // Not closed here, so what is found stays valid.
    void* loaded = dlopen((FolderOfProgram() / library).c_str(), RTLD_NOW | RTLD_LOCAL);
    const void* found = loaded ? dlsym(loaded, name) : nullptr;
    if (found)
        return found;
    const char* why = dlerror();
    return Error(why ? why : "");
}

} // namespace Engine
