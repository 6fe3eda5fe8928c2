#pragma once

#include "engine/Event.h"

#include <concepts>
#include <memory>
#include <optional>
#include <type_traits>

namespace Brantor::Scheduling::Tasks {

/// Runs self-contained work beside the frame loop: it touches its own data alone and hands it on through
/// `onComplete`, which runs on the main thread in a later frame. Work that fails is logged, and its
/// `onComplete` isn't called.
class TaskInvoker {
public:
    static void RunAsTask(Engine::Action<> asTask, Engine::Action<> onComplete = {});
    /// For work that returns something.
    template <std::invocable Work, class Value = std::invoke_result_t<Work&>>
        requires(!std::is_void_v<Value>)
    static void RunAsTask(Work asTask, std::type_identity_t<Engine::Action<Value>> onComplete) {
        const auto value = std::make_shared<std::optional<Value>>();
        RunAsTask(Engine::Action<>([asTask, value]() mutable { value->emplace(asTask()); }),
                  [value, onComplete] { onComplete(std::move(**value)); });
    }
};

} // namespace Brantor::Scheduling::Tasks
