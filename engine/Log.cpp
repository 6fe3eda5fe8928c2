#include "engine/Log.h"

#include "engine/SceneObject.h"

#include <cstdio>
#include <mutex>

namespace Engine::Log {

namespace {

struct State {
    std::mutex mutex;
    bool enabled = true;
    Level least = Level::Info;
    std::function<void(Level, const std::string&)> sink;
};

State& TheLog() {
    static State state;
    return state;
}

std::string Place(const Tracked* context) {
    const auto* object = dynamic_cast<const SceneObject*>(context);
    const auto* component = dynamic_cast<const Component*>(context);
    if (component && component->IsAlive())
        object = &component->Object();
    return object ? " (" + object->Name() + ")" : "";
}

} // namespace

void Write(Level level, std::string_view text, const Tracked* context) {
    State& log = TheLog();
    const std::lock_guard lock(log.mutex);
    if (!log.enabled || level > log.least)
        return;
    if (log.sink)
        log.sink(level, std::string(text));
    else
        std::fprintf(stderr, "%s\n", (std::string(text) + Place(context)).c_str());
}

void Exception(std::string_view whileDoing, const Tracked* context) {
    Exception(std::current_exception(), whileDoing, context);
}

void Exception(std::exception_ptr thrown, std::string_view whileDoing, const Tracked* context) {
    std::string what = "something unknown was thrown";
    try {
        if (thrown)
            std::rethrow_exception(thrown);
    } catch (const std::exception& error) {
        what = error.what();
    } catch (...) { // not an exception of the standard library: `what` says so
    }
    Error(std::string(whileDoing) + ": " + what, context);
}

void SetEnabled(bool enabled) {
    const std::lock_guard lock(TheLog().mutex);
    TheLog().enabled = enabled;
}

void SetFilter(Level least) {
    const std::lock_guard lock(TheLog().mutex);
    TheLog().least = least;
}

void SetSink(std::function<void(Level, const std::string&)> sink) {
    const std::lock_guard lock(TheLog().mutex);
    TheLog().sink = std::move(sink);
}

} // namespace Engine::Log
