#include "core/app/Components.h"
#include "core/app/Options.h"
#include "engine/Log.h"
#include "engine/browser/Page.h"

#include <emscripten/console.h>

#include <cstdio>
#include <cstdlib>
#include <exception>

using namespace Brantor;
using namespace Engine;

namespace {

/// Says why, also for other threads. Browsers throw something when a program aborts, and that would only
/// lead here again until the stack is full.
[[noreturn]] void EndWithReason() {
    Log::SetSink([](Log::Level, const std::string& text) { emscripten_console_error(text.c_str()); });
    Log::Exception("The program can't go on");
    __builtin_trap();
}

} // namespace

// With arguments it would never be called.
int main() try {
    std::set_terminate(EndWithReason);
    const Result<Options> options = Options::Parse(WordsOfPage());
    if (!options) {
        std::fprintf(stderr, "%s\n", options.Why().c_str());
        return 2;
    }
    RegisterAllComponents();
    auto* runtime = new Runtime(options->engine); // lives as long as the page
    AppManager::Create(runtime->Scene(), options->application);
    RunInPage(*runtime);
    return EXIT_SUCCESS;
} catch (const std::exception& failure) {
    std::fprintf(stderr, "%s\n", failure.what());
    return EXIT_FAILURE;
}
