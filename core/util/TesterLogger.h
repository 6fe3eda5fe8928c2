#pragma once

#include "engine/Log.h"

#include <string>
#include <string_view>

/// The logger beside `Tester`. Only `LogInfo` writes: what a reader of the log wants to know about the start.
class TesterLogger {
public:
    template <class... Told> static void Log(const Told&...) {}
    template <class... Told> static void LogAttention(const Told&...) {}
    template <class... Told> static void LogSuccess(const Told&...) {}
    template <class... Told> static void LogError(const Told&...) {}
    /// At error level, which is the only one that the application lets through.
    static void LogInfo(std::string_view message) { Engine::Log::Error("Info: " + std::string(message)); }
};
