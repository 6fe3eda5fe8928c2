#pragma once

#include "engine/Log.h"

#include <string>
#include <string_view>

/// Writes what a reader of the log wants to know about the start.
class TesterLogger {
public:
    /// At error level, which is the only one that the application lets through.
    static void LogInfo(std::string_view message) { Engine::Log::Error("Info: " + std::string(message)); }
};
