/*
 * Answers for the process from within a browser page: the clock, the heap and the page's `Module`
 * take the place of the operating system, and starting another program gives an error.
 */
#include "engine/Process.h"

#include <emscripten/emscripten.h>
#include <emscripten/heap.h>

namespace Engine {

std::filesystem::path FolderOfProgram() { return "/"; }
void KeepMemoryTogether() {}
// Time that passes on the clock, so waiting counts as well as work.
double ThreadMilliseconds() { return emscripten_get_now(); }
unsigned ThreadsForWork() {
    return unsigned(MAIN_THREAD_EM_ASM_INT({ return Module.threads; }));
}
double MegabytesInUse() { return double(emscripten_get_heap_size()) / (1024 * 1024); }

void BeginAnew(std::vector<std::string>) { emscripten_run_script("location.reload()"); }

// False when `window.open` gives null, as with a blocked pop-up.
bool ShowPage(const std::string& address) {
    return EM_ASM_INT({ return window.open(UTF8ToString($0), "_blank") ? 1 : 0; }, address.c_str()) != 0;
}

Result<std::string> StartProgram(const std::filesystem::path&, const std::vector<std::string>&) {
    return Error("A browser starts no programs.");
}

Result<> RunProgram(const std::filesystem::path&, const std::vector<std::string>&,
                    const std::function<void(const std::string&)>&) {
    return Error("A browser starts no programs.");
}

} // namespace Engine
