#include "core/app/Components.h"
#include "core/app/Options.h"
#include "engine/Drawing.h"
#include "engine/Settings.h"
#include "engine/Text.h"

#include <emscripten/emscripten.h>
#include <emscripten/eventloop.h>
#include <emscripten/html5.h>

#include <cstdio>
#include <cstdlib>
#include <exception>

using namespace Brantor;
using namespace Engine;

namespace {

Runtime* runtime = nullptr; // lives as long as the page
double frameBegan = 0, lastStep = 0;

void Step(Runtime::Kind kind) {
    const double now = emscripten_get_now();
    runtime->Step(float(now - std::exchange(lastStep, now)) / 1000, kind);
}

/// In between the browser passes on replies.
void StepInHaste(void*) {
    constexpr double Share = 12; // milliseconds of a frame
    if (!runtime->IsInHaste() || emscripten_get_now() - frameBegan > Share)
        return;
    Step(Runtime::Kind::Between);
    emscripten_set_immediate(StepInHaste, nullptr);
}

void Frame() {
    static bool isShown = false;
    frameBegan = emscripten_get_now();
    Step(Runtime::Kind::Drawn);
    if (!isShown && runtime->Drawing().Statistics().drawnFrames > 0) {
        isShown = true;
        EM_ASM({ Module.onShown(); });
    }
    if (runtime->ShallRestart())
        emscripten_run_script("location.reload()");
    else
        emscripten_set_immediate(StepInHaste, nullptr);
}

/// A hidden page may be closed without a further word.
EM_BOOL KeepSettings(int, const EmscriptenVisibilityChangeEvent* event, void*) {
    if (event->hidden)
        runtime->Settings().Save();
    return EM_FALSE;
}

/// What the page says in place of a command line.
std::vector<std::string> Words() {
    const std::string lines = emscripten_run_script_string("Module.words.join('\\n')");
    std::vector<std::string> words;
    for (const std::string_view word : Lines(lines))
        words.emplace_back(word);
    return words;
}

} // namespace

// With arguments it would never be called.
int main() try {
    const Result<Options> options = Options::Parse(Words());
    if (!options) {
        std::fprintf(stderr, "%s\n", options.Why().c_str());
        return 2;
    }
    RegisterAllComponents();
    runtime = new Runtime(options->engine);
    AppManager::Create(runtime->Scene(), options->application);
    emscripten_set_visibilitychange_callback(nullptr, false, KeepSettings);
    lastStep = emscripten_get_now();
    emscripten_set_main_loop(Frame, 0, false); // it returns, so no exception unwinds all this
    return EXIT_SUCCESS;
} catch (const std::exception& failure) {
    std::fprintf(stderr, "%s\n", failure.what());
    return EXIT_FAILURE;
}
