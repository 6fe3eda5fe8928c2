#include "engine/browser/Page.h"

#include "engine/Log.h"
#include "engine/Process.h"
#include "engine/Text.h"
#include "engine/drawing/Drawing.h"
#include "engine/files/Settings.h"

#include <emscripten/console.h>
#include <emscripten/emscripten.h>
#include <emscripten/eventloop.h>
#include <emscripten/html5.h>
#include <emscripten/html5_webgl.h>

#include <exception>

namespace Engine {

namespace {

Runtime* shown = nullptr;
double frameBegan = 0, lastStep = 0; // milliseconds
double lastOfHeadset = -1e9;

void Step(Runtime::Kind kind) {
    const double now = emscripten_get_now();
    shown->Step(float(now - std::exchange(lastStep, now)) / 1000, kind);
}

/// In between the browser passes on replies.
void StepInHaste(void*) {
    constexpr double Share = 12; // of a frame
    if (!shown->IsInHaste() || emscripten_get_now() - frameBegan > Share)
        return;
    Step(Runtime::Kind::Between);
    emscripten_set_immediate(StepInHaste, nullptr);
}

void Frame() {
    static bool isDrawn = false, hasEnded = false;
    if (hasEnded)
        return; // the page is about to go
    frameBegan = emscripten_get_now();
    Step(Runtime::Kind::Drawn);
    if (!isDrawn && shown->Drawing().Statistics().drawnFrames > 0) {
        isDrawn = true;
        EM_ASM({ Module.onShown(); });
    }
    hasEnded = shown->HasEnded();
    if (!hasEnded)
        emscripten_set_immediate(StepInHaste, nullptr);
    else if (shown->ShallRestart())
        BeginAnew({});
    else
        EM_ASM({ Module.onEnded(); });
}

/// Some browsers ask for pictures on the screen beside those for the headset.
void FrameOfScreen() {
    constexpr double Patience = 500; // the headset may have been taken off
    if (emscripten_get_now() - lastOfHeadset > Patience)
        Frame();
}

/// A hidden page may be closed without a further word.
EM_BOOL KeepSettings(int, const EmscriptenVisibilityChangeEvent* event, void*) {
    if (event->hidden)
        shown->Settings().Save();
    return EM_FALSE;
}

/// Phones take the device from pages that sleep.
EM_BOOL LoseDevice(int, const void*, void*) {
    shown->Drawing().Lose();
    return EM_TRUE; // or it wouldn't come back
}
EM_BOOL TakeDeviceBack(int, const void*, void*) {
    shown->Drawing().TakeBack();
    return EM_TRUE;
}

/// Says why, also for other threads. Browsers throw something when a program aborts, and that would only
/// lead here again until the stack is full.
[[noreturn]] void EndWithReason() {
    Log::SetSink([](Log::Level, const std::string& text) { emscripten_console_error(text.c_str()); });
    Log::Exception("The program can't go on");
    __builtin_trap();
}

} // namespace

std::vector<std::string> WordsOfPage() {
    const std::string lines = emscripten_run_script_string("Module.words.join('\\n')");
    std::vector<std::string> words;
    for (const std::string_view word : Lines(lines))
        words.emplace_back(word);
    return words;
}

void RunInPage(Runtime& runtime) {
    std::set_terminate(EndWithReason);
    shown = &runtime;
    lastStep = emscripten_get_now();
    emscripten_set_visibilitychange_callback(nullptr, false, KeepSettings);
    runtime.Drawing().ExpectLoss();
    emscripten_set_webglcontextlost_callback("#canvas", nullptr, false, LoseDevice);
    emscripten_set_webglcontextrestored_callback("#canvas", nullptr, false, TakeDeviceBack);
    emscripten_set_main_loop(FrameOfScreen, 0, false); // it returns, so no exception unwinds the start
}

} // namespace Engine

/// Called by the page, for a headset that wants its next picture.
extern "C" EMSCRIPTEN_KEEPALIVE void MakeFrame() {
    Engine::Frame();
    Engine::lastOfHeadset = emscripten_get_now();
}
