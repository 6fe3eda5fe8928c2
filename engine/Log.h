#pragma once

#include "engine/Handle.h"

#include <exception>
#include <functional>
#include <string>
#include <string_view>

namespace Engine::Log {

enum class Level { Error, Warning, Info };

/// Every line goes to standard error, with the name of the context's object, as long as the filter lets its
/// level through. Any thread may write; those that don't draw the scene have no context.
void Write(Level level, std::string_view text, const Tracked* context = nullptr);
inline void Error(std::string_view text, const Tracked* context = nullptr) {
    Write(Level::Error, text, context);
}
inline void Warning(std::string_view text, const Tracked* context = nullptr) {
    Write(Level::Warning, text, context);
}
inline void Info(std::string_view text, const Tracked* context = nullptr) {
    Write(Level::Info, text, context);
}

/// For use inside `catch (...)`: writes what was thrown, and what was going on, at error level.
void Exception(std::string_view whileDoing, const Tracked* context = nullptr);
void Exception(std::exception_ptr thrown, std::string_view whileDoing, const Tracked* context = nullptr);

void SetEnabled(bool enabled);
/// Levels beyond this one are dropped.
void SetFilter(Level least);

/// Lines that pass the filter go here instead of to standard error; an empty function restores that.
void SetSink(std::function<void(Level, const std::string& text)> sink);

} // namespace Engine::Log
