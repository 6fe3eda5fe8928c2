#pragma once

#include "engine/Event.h"

#include <concepts>
#include <memory>
#include <optional>
#include <type_traits>
#include <vector>

namespace Brantor::Scheduling::Tasks {

/// Work for a task, and what the main thread does after it, also when it has failed.
struct FeatureTask {
    Engine::Action<> Task, OnComplete;
};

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

    // Of no tasks at all, `onComplete` comes at once.
    static void RunAsConcurrentTasks(const std::vector<Engine::Action<>>& asTasks,
                                     Engine::Action<> onComplete = {});
    /// Each begins when the one before has succeeded.
    static void RunAsSequencialTasks(std::vector<Engine::Action<>> asTasks, Engine::Action<> onComplete = {});
    /// Each begins when the one before has ended.
    static void RunAsSequencialFeatureTasks(std::vector<FeatureTask> asTasks,
                                            Engine::Action<> onComplete = {});
};

} // namespace Brantor::Scheduling::Tasks
